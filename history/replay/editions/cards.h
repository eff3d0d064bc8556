#pragma once
#include "history/replay/poker.h"

namespace poker::replay {

std::vector<RecordAdapter> Adapters();  // "Hainan.Poker", and "Hainan.Poker.HNPDK" for games that differ by their key
std::vector<RecordAdapter> AdaptersOfGuangdong();

}  // namespace poker::replay
