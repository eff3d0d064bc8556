#pragma once
#include "dialects.h"
#include "history/messages.h"

namespace dealer {

using Replay = SC_QUERY_CUSTOMREPLAYRESPONSE_REPALY;

// A hand before its first discard, and what each seat did from there on.
struct Recording {
  Hand hand;
  std::vector<int> bets = {}, more = {};  // by seat; none: nobody was asked
  std::vector<std::pair<int, Choice>> done = {};
  Tiles birds = {};  // turned up after a win
};

// As the edition's server writes it down: the text of the hand and its rules are added to what is known of the room.
Replay Write(std::string_view edition, const Recording& recording, const Desk& desk, Replay replay);

// A hand that simulated players played, and how it lay at its end. In the first one all is done that the edition has a
// number for.
struct SampleHand {
  Replay replay;
  Hand hand;
};
SampleHand Sample(std::string_view edition, int players, int number);

}  // namespace dealer
