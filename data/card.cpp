#include "card.h"

#include "core/utils.h"
#include "engine/fill.h"

std::string MjCardData::GetImage() const {
  return mahjong::SpriteOf(SeatIdx, Color, Number, MCardType == OUT, _isHide);
}

std::string mahjong::SpriteOf(int seatIdx, int color, int number, bool outcard, bool ishid, bool watching) {
  Utils::transformZFBColorOrNumber(color, number);
  const bool hidden = color == 0 || number == 0;
  if (watching && seatIdx == 0 && hidden) return "tdbgs_5";
  if (seatIdx == 0) seatIdx = 4;
  if (hidden || ishid) return Fill(seatIdx == 4 || outcard ? "tdbgs_{0}" : "tbgs_{0}", seatIdx);
  return Fill(seatIdx == 4 && !outcard ? "p{0}b{1}_{2}" : "p{0}s{1}_{2}", seatIdx, color, number);
}
