#pragma once
#include "history/replay/poker.h"

namespace poker::replay {

// The replays of card games in all provinces except Guangdong.
std::vector<RecordAdapter> CardGameAdaptersOutsideGuangdong();
std::vector<RecordAdapter> CardGameAdaptersOfGuangdong();

}  // namespace poker::replay
