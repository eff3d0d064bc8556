#pragma once
#include "room/hud/seats.h"

namespace mahjong {

// A seat with what only mahjong shows there.
class UIRoomPlayer : public ::UIRoomPlayer {
 public:
  Ref<Node> yuyinBubble;
  SETTINGS(::UIRoomPlayer, yuyinBubble)

  void ShowYuYinBubble(int seconds);
  void TellPosition(std::function<void(Vec2)> place) { place(node().Position()); }
};

class UIRoomPlayers : public ::UIRoomPlayers {
 public:
  void Awake() override;

 private:
  template <class... A, class Show>
  void ToSeat(Event<int, A...>& event, Show show);
};

}  // namespace mahjong
