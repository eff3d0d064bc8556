#include "signal.h"

#include "engine/fill.h"
#include "engine/stage.h"
#include "utils.h"

float UIXinhao::QualityOfDelay(float delay_in_seconds) {
  constexpr float kGood = 0.12f, kLost = 0.25f;  // seconds
  if (delay_in_seconds <= kGood) return 1;
  if (delay_in_seconds > kLost) return 0;
  return (kLost - delay_in_seconds + kGood) / kLost;  // falls from 1 to about 0.5
}

void UIXinhao::Update() {
  pastTime += Stage::Now().delta;
  if (pastTime <= 1) return;
  pastTime = 0;
  if (xinhaoTxDebug) xinhaoTxDebug->text = Fill("信号延迟：{0}ms", HeatBearTTl() * 1000);
  updateXinhao(QualityOfDelay(HeatBearTTl()));
}

void UIXinhao::updateXinhao(float signal_quality) {
  const int level = static_cast<int>(signal_quality * xinhaoList.size());  // 0: no bar is lit
  UIUtils::ShowOnly(xinhaoList, level - 1);
}
