#include "signal.h"

#include "engine/fill.h"
#include "engine/stage.h"

float UIXinhao::Quality(float delay) {
  constexpr float kGood = 0.12f, kLost = 0.25f;  // seconds
  if (delay <= kGood) return 1;
  if (delay > kLost) return 0;
  return std::clamp((kLost - delay + kGood) / kLost, 0.0f, 1.0f);  // from 1 down to about a half
}

void UIXinhao::Update() {
  pastTime += Stage::Now().delta;
  if (pastTime <= 1) return;
  pastTime = 0;
  if (xinhaoTxDebug) xinhaoTxDebug->text = Fill("信号延迟：{0}ms", HeatBearTTl() * 1000);
  xinhaoStre = Quality(HeatBearTTl());
  updateXinhao();
}

void UIXinhao::updateXinhao() {
  const int level = static_cast<int>(xinhaoStre * xinhaoList.size());
  for (int i = 0; i < static_cast<int>(xinhaoList.size()); ++i) xinhaoList[i]->Show(i + 1 == level);
}
