#pragma once
#include "poker_judge.h"
#include "scripts.h"

namespace dealer {

// A hand of cards: what was dealt, and what each seat did.
enum class CardDeed { Plays, Passes, Bids, TakesBottom, LaysAside };
struct CardStep {
  int seat;
  CardDeed deed;
  Cards cards = {};
  int kind = 0;   // of the play, or of the bid: 0 no, 1 calls, 2 doesn't rob, 3 robs, 4 and more: points
  int worth = 0;  // of the hand from then on
};
struct CardRecording {
  std::vector<Cards> dealt;
  std::vector<CardStep> steps = {};
};

Replay Write(std::string_view edition, const CardRecording& recording, const Desk& desk, Replay replay);
int SeatsOf(std::string_view edition, int game);
Replay SampleOfCards(std::string_view edition, int game);  // has everything that the game has a number for

}  // namespace dealer
