#include "adaptation.h"

void CameraAdaptation::Start() {
  const Vec2 screen = Stage::Now().top.Size(), design = RefrenceResolution;
  if (design.x <= 0 || design.y <= 0) return;
  height = screen.y / screen.x > design.y / design.x ? std::nearbyint(design.x / screen.x * screen.y) : design.y;
  width = height * screen.x / screen.y;
  DiffX = (width - design.x) / 2 / 100;
  DiffY = (height - design.y) / 2 / 100;
}

void CameraUIAdaptation::Awake() {
  const auto cameras = Stage::Now().top.GetBelow<CameraAdaptation>();
  if (cameras.empty()) return;
  node().SetPosition(node().Position() + Vec2{adapterX * cameras[0]->DiffX, adapterY * cameras[0]->DiffY});
}

std::string TagManagerData::GetSortingLayer(int value) {
  constexpr const char* kNames[] = {"GAME_BG", "GAME_PLAY", "GAME_UI", "UGUI_UI", "UGUI_TIPS", "UGUI_LOADING"};
  return value >= 0 && value < static_cast<int>(std::size(kNames)) ? kNames[value] : "";
}
