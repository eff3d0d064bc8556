#include "score.h"

#include "core/edition.h"
#include "core/ui/ui_root.h"
#include "engine/layout.h"
#include "engine/stage.h"
#include "engine/tween.h"
#include "engine/widgets.h"

namespace mahjong {

struct ShownScore {
  std::string text;
  bool thousands;  // tens of them
};
static ShownScore Shorten(int score) {
  constexpr float kWan = 10000;
  const float value = std::abs(static_cast<float>(score)) / kWan;
  if (value <= 1) return {std::to_string(score), false};
  const float tenths = std::round(value * 10) / 10;  // printing would round a half to the even one
  char text[32];
  std::snprintf(text, sizeof text, value == std::floor(value) ? "%.0f" : "%.1f", tenths);
  return {(score < 1 ? "-" : "+") + std::string(text), true};
}

// Clear of hands and walls, and of the sign that a winner gets.
static Vec2 PlaceOf(int displayIdx) {
  switch (displayIdx) {
    case 0: return {150, -160};
    case 1: return {375, -80};
    case 2: return {150, 245};
    default: return {-375, -80};
  }
}

void PlayScoreAni(int score, int displayIdx) {
  const Ref<Node> root = UIRoot::FindUIRoot();
  Node& node = layout::Load(edition::ResPath(score > 0 ? "Room/Score" : "Room/Score1"))->Clone(root.Get());
  const ShownScore shown = Shorten(score);
  node.Get<Text>()->text = shown.text;
  node.SetSize({32.0f * shown.text.size() + 32, 60});
  const Ref<Node> wan = node.FindChild("wan");
  wan->at = {node.Size().x / 2 + 25, 0};
  wan->Show(shown.thousands);
  node.at = PlaceOf(displayIdx);
  node.scale = {};
  constexpr float kGrows = 0.3f, kStays = 0.7f, kShrinks = 0.2f;  // seconds
  ScaleTo(node, {1, 1}, kGrows);
  After(node, kGrows + kStays, [&node] { ScaleTo(node, {}, kShrinks); });
  After(node, kGrows + kStays + kShrinks, [&node] { node.Destroy(); });
}

}  // namespace mahjong
