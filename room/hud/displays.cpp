#include "displays.h"

#include "engine/stage.h"
#include "sdk/device.h"

void UIDianliang::Update() {
  pastTime -= Stage::Now().delta;
  if (pastTime >= 0) return;
  pastTime = 10;
  level->scale.x = std::clamp(NativeInterface::getCurrentBatteryNum(), 0, 100) / 100.0f;
}
