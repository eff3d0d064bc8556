#pragma once
#include "engine/platform.h"

struct Animated {  // switches animations on, which are off in tests
  Animated() { animations_enabled = true; }
  ~Animated() { animations_enabled = false; }
};
