#pragma once
#include "engine/stage.h"

// Fits its rectangle to the part of the screen that nothing covers. The stage is that part: this fills its parent.
class SafeAreaPanel : public Component {
 public:
  void Start() override { node().Stretch(); }
};

// How many frames a second a scene asks for, at most.
class FpsGui : public Component {
 public:
  int TargetFrame = 60;
  SETTINGS(Component, TargetFrame)
  static inline int pace = 60;  // that the main loop keeps
  void Awake() override { pace = std::max(TargetFrame, 1); }
};
