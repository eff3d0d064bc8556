#include "card.h"

#include "core/utils.h"
#include "engine/fill.h"

std::string MjCardData::GetImage() const {
  const int seat = SeatIdx ? SeatIdx : 4;
  const bool lies = MCardType == OUT;
  if (IsHid()) return Fill(seat == 4 || lies ? "tdbgs_{0}" : "tbgs_{0}", seat);
  int color = Color, number = Number;
  Utils::transformZFBColorOrNumber(color, number);
  return Fill(seat == 4 && !lies ? "p{0}b{1}_{2}" : "p{0}s{1}_{2}", seat, color, number);
}
