#pragma once
#include "decision.h"
#include "engine/widgets.h"

namespace mahjong {

constexpr float kPoint = 1 / World::kUnit;  // what stands above the table is measured as the table is

// Whoever makes one says what a tap on it does.
class Tappable : public Component {
 public:
  Ref<Image> face, tile;
  SETTINGS(Component, face, tile)
  CLICKS(Component, OnTap)
  std::function<void()> tapped;
  void OnTap() { tapped(); }
};

// An action on offer: its face, and the tile that it is about.
class MjDecision : public Tappable {
 public:
  DecisionType kind = DecisionType::Guo;
  Ref<Node> ways;                        // as it has shown them last
  std::vector<std::vector<int>> marked;  // the tiles tapped so far, where an answer needs two taps
};

// One of several ways to do it: the tiles on a plate.
class DecisionWay : public Tappable {
 public:
  void Show(const Tiles& tiles, Tile bright = {});
  void Tint(Color color);

 private:
  std::vector<Ref<Image>> tiles_;
};

}  // namespace mahjong
