#pragma once
#include "mahjong/message.h"

namespace mahjong {

struct Bird {
  Tile tile;
  int seat;  // that it hits, or 0 where the server only says that it does; below 0: it misses
  bool hits() const { return seat >= 0; }
};
std::vector<Bird> ToBirds(Value);  // [seat, [colour, number]]

// A list of numbers. Some provinces send several, of which the first counts.
std::vector<int> ToCodes(Value);

// What a hand has brought to a seat.
enum Outcome { kNothing = 0, kDrew = 1, kClaimed = 2, kFed = 3, kDrewBig = 4, kClaimedBig = 5, kFedBig = 6 };

// The end of a hand: 60, also 143 in Guizhou and 198 in the north. Short or missing lists are filled up with nothing.
struct GC_ROUND_REPORT : Message {
  using Message::Message;
  bool drawn = body["m_result"].Int() == 2;
  bool last = body["m_end"].Int() == 1;
  Seats win = ToSeats(body["m_win"]);  // each an Outcome, or a code of the province's own
  Seats score = ToSeats(body["m_score"]);
  std::array<Tiles, 4> hands = ForSeats("array", 0, ToTiles);
  Seats concealed = ToSeats(body["m_agang"]), exposed = ToSeats(body["m_mgang"]),
        fed = ToSeats(body["m_dgang"]);  // kongs
  std::array<Tiles, 4> won;              // with what, as each province tells it
  bool stay_ready = false;               // nobody is asked again before the next hand
  float waits = 1.2f;                    // seconds until the report opens
};

}  // namespace mahjong
