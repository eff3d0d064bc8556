#pragma once
#include "history/replay/poker.h"

namespace poker::replay {

// The replays of card games in all provinces except Guangdong. A game with its own adapter is named by its key, such as
// "Hainan.Poker.HNPDK".
std::vector<RecordAdapter> CardGameAdaptersOutsideGuangdong();
std::vector<RecordAdapter> CardGameAdaptersOfGuangdong();

}  // namespace poker::replay
