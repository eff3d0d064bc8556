#include "seats.h"

#include "room/room_ui_event.h"

namespace mahjong {

void UIRoomPlayer::ShowYuYinBubble(int seconds) {
  yuyinBubble->Show(true);
  After(seconds, [this] { yuyinBubble->Show(false); });
}

// ---- the events of a seat ----

template <class... A, class Show>
void UIRoomPlayers::ToSeat(Event<int, A...>& event, Show show) {
  event.AddListener(*this, [this, show](int seat, A... about) {
    if (const auto view = dynamic_cast<UIRoomPlayer*>(At(seat).Get())) (view->*show)(about...);
  });
}

void UIRoomPlayers::Awake() {
  ::UIRoomPlayers::Awake();
  using Seat = UIRoomPlayer;
  ToSeat(RoomUIEvent::ShowYuYinBubble, &Seat::ShowYuYinBubble);
  ToSeat(RoomUIEvent::GetPlayerPosition, &Seat::TellPosition);
}

}  // namespace mahjong
