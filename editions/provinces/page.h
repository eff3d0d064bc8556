#pragma once
#include <algorithm>

#include "all.h"
#include "editions/province.h"

// What the pages of several provinces use.

inline bool Has(const std::vector<int>& list, int entry) { return std::ranges::count(list, entry); }
inline bool TwoOrThree(int seated) { return seated == 2 || seated == 3; }
inline bool NotPoker(int game) { return RoomConfigMgr::Instance().GetRoomType(game) != ROOM_TYPE::POKER; }

constexpr int kMayGoOnHere = 210005;  // the rule that leaves it open whether a room goes on, where it isn't kMayGoOn
inline const Numbers kUsualRounds = {{1, 4}, {2, 8}, {3, 16}, {10, 16}};  // how many, by their id

DECLARE_PAGES(Province province)
