#pragma once
#include "writer.h"

// In what the platform's servers are free. As it stands, each thing is told once, in its usual order and at once, and
// no legal play is refused: so ./run plays. A seed chooses another manner, for tests. A province whose server has no
// such message says nothing of it.
struct Manner {
  Manner() = default;
  explicit Manner(unsigned seed);

  bool tells_passes = false;  // of whoever could have claimed a tile
  bool turns_first = false;   // whoever returns hears whose turn it is before the rest, at cards before the table
  bool repeats = false;       // questions, votes and states
  int between_hands = 0;      // the state that whoever returns then is told, with what the last hand left; 0: none
  bool refuses_once = false;  // the first play of a hand
  float naps = 0;             // seconds: what has come in and was due meanwhile, is done at once
  float web_takes = 0;        // seconds at most: whoever asks first may be answered last
  Writer writer{};            // of all messages and answers
};
