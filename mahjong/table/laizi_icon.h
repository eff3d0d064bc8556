#pragma once
#include "mj_card.h"

namespace mahjong {

// Folds a corner of each wild tile.
class LaiziIcon : public TileMark {
 public:
  explicit LaiziIcon(const MJRoomData& room) : room_(room) {}
  std::string Of(const MjCard& card, bool is3d) const override {
    if (!room_->IsLaizi(card.tile)) return "";
    const bool own_hand = !card.SeatIdx && card.type == SHWOTYPE::HOLD;
    return Fill("Room_Texture/desk_p_laizi0{0}", own_hand ? 1 : (card.SeatIdx && !is3d ? card.SeatIdx : 4) + 1);
  }

 private:
  const Ref<const MJRoomData> room_;
};

}  // namespace mahjong
