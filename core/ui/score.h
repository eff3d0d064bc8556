#pragma once
#include "engine/graphic.h"

// Gains are red, losses green, and a zero is neither.
inline Color ColorOfScore(int64_t score) {
  if (score == 0) return {111, 90, 60};
  return score > 0 ? Color{200, 50, 46} : Color{21, 117, 74};
}
