#include "displays.h"

#include "engine/stage.h"
#include "sdk/device.h"

void TimeDown::StartTimeDown(int seconds) {
  countDownTime = preLeftTime = seconds;
  isStartTimner = true;
}

void TimeDown::Update() {
  if (!isStartTimner) return;
  countDownTime = std::max(countDownTime - Stage::Now().delta, 0.0);
  isStartTimner = countDownTime > 0;
  const int left = static_cast<int>(countDownTime);
  if (left == preLeftTime) return;
  preLeftTime = left;
  UpdateTime(left);
}

void UIDianliang::Update() {
  pastTime -= Stage::Now().delta;
  if (pastTime >= 0) return;
  pastTime = 10;
  level->scale.x = std::clamp(NativeInterface::getCurrentBatteryNum(), 0, 100) / 100.0f;
}
