#pragma once
#include "history/replay/poker.h"

namespace poker::replay {

std::vector<RecordAdapter> Adapters();  // of all but Guangdong; "Hainan.Poker.HNPDK" is for the game with that key
std::vector<RecordAdapter> AdaptersOfGuangdong();

}  // namespace poker::replay
