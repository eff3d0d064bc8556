#include "score.h"

#include "core/edition.h"
#include "core/ui/ui_root.h"
#include "engine/layout.h"
#include "engine/stage.h"
#include "engine/tween.h"
#include "engine/widgets.h"
#include "room/room_ui_event.h"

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

void PlayScoreAni(int score, int displayIdx) {
  const Ref<Node> root = UIRoot::FindUIRoot();
  Node& node = layout::Load(edition::ResPath(score > 0 ? "Room/Score" : "Room/Score1"))->Clone(root.Get());
  const ShownScore shown = Shorten(score);
  const float unit = shown.thousands ? 40 : 0;
  const Ref<Text> number = node.FindChildComponent<Text>("score");
  number->text = shown.text;
  number->node().Stretch({}, {-unit, 0});
  node.FindChild("wan")->Show(shown.thousands);
  node.SetSize({number->Preferred(0).x + unit + 28, 54});
  RoomUIEvent::GetPlayerPosition.Invoke(displayIdx, [&](Vec2 seat) { node.at = seat; });
  const float farthest = (root->Size().x - node.Size().x) / 2;
  node.at.x = std::clamp(node.at.x, -farthest, farthest);
  node.scale = {};
  constexpr float kGrows = 0.3f, kStays = 0.7f, kShrinks = 0.2f;  // seconds
  ScaleTo(node, {1, 1}, kGrows);
  After(node, kGrows + kStays, [&node] { ScaleTo(node, {}, kShrinks); });
  After(node, kGrows + kStays + kShrinks, [&node] { node.Destroy(); });
}

}  // namespace mahjong
