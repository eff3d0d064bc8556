#pragma once
#include "engine/space.h"
#include "engine/stage.h"

// Fits its rectangle to the part of the screen that nothing covers. The stage keeps clear of the rest: it is all of it.
class SafeAreaPanel : public Component {
 public:
  void Start() override { node().Stretch(); }
};

// What a table's camera shows on this screen, compared with the design.
class CameraAdaptation : public Component {
 public:
  Vec2 RefrenceResolution{1280, 720};
  float DiffX = 0, DiffY = 0;                      // by how much the edges moved, in units
  static inline float width = 1280, height = 720;  // in points

  void Start() override;
};

// Keeps a thing of the table at its edge of the screen.
class CameraUIAdaptation : public Component {
 public:
  int adapterX = 0, adapterY = 0;  // −1 left or bottom, 1 right or top
  SETTINGS(Component, adapterX, adapterY)
  void Awake() override;
};

// How many frames a second a scene asks for, at most.
class FpsGui : public Component {
 public:
  int TargetFrame = 60;
  SETTINGS(Component, TargetFrame)
  static inline int pace = 60;  // that the main loop keeps
  void Awake() override { pace = std::max(TargetFrame, 1); }
};

// The sorting layers that scenes and templates name.
enum class SortLayers : int { GAME_BG, GAME_PLAY, GAME_UI, UGUI_UI, UGUI_TIPS, UGUI_LOADING };
struct TagManagerData {
  static std::string GetSortingLayer(int value);
};
