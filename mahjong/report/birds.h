#pragma once
#include "mahjong/message.h"

namespace mahjong {

// The drawn tiles name seats, 74: a word over the table, then a bird to each of them.
struct GC_ZHANIAO : Message {
  std::vector<int> seats = body["m_bird_to_pos"].List(ToInt);  // −1: to nobody
};
void OnBirds(MJRoomData& room, const GC_ZHANIAO& birds);

}  // namespace mahjong
