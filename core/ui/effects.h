#pragma once
#include "engine/graphic.h"
#include "engine/stage.h"

// An effect that goes once all that moves in it has played.
class AnimatorControl : public Component {
 public:
  std::vector<Ref<Sheet>> AnimatorArray;
  int AnimatorEndNum = 0;

  void Awake() override { AnimatorArray = node().GetBelow<Sheet>(); }
  void Update() override {
    passed_ += Stage::Now().delta;
    const auto played = [this](const Ref<Sheet>& sheet) {
      return !sheet || passed_ * sheet->speed >= static_cast<float>(sheet->columns * sheet->rows);
    };
    AnimatorEndNum = static_cast<int>(std::ranges::count_if(AnimatorArray, played));
    if (AnimatorEndNum == static_cast<int>(AnimatorArray.size())) node().Destroy();
  }

 private:
  float passed_ = 0;
};
