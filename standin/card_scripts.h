#pragma once
#include "poker_judge.h"
#include "scripts.h"

namespace dealer {

// A hand of cards: what was dealt, and what each seat did.
enum class CardDeed { Plays, Passes, Bids, TakesBottom, LaysAside, Lets };  // Lets: the next one begins
enum BidKind { Declines, Calls, DoesntRob, Robs, OnePoint };                // and so on, as Guangdong numbers them
struct CardStep {
  int seat;
  CardDeed deed;
  Cards cards = {};
  int kind = 0;   // of the play, or of the bid
  int worth = 0;  // of the hand from then on
};
struct CardRecording {
  std::vector<Cards> dealt;
  std::vector<CardStep> steps = {};
};

Replay Write(std::string_view edition, const CardRecording& recording, const Desk& desk, Replay replay);

// A hand that simulated players played; the same each time.
struct SampleOfCards {
  Desk desk;
  CardRecording recording;
};
SampleOfCards PlayCards(std::string_view edition, int game);
Replay WriteAll(std::string_view edition, int game);  // the same, and all else that the game has a number for

}  // namespace dealer
