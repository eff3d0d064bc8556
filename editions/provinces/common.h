#pragma once
#include <algorithm>

#include "all.h"
#include "editions/province.h"

// Shared by the source files of several provinces.

inline bool Has(const std::vector<int>& list, int entry) { return std::ranges::count(list, entry); }
inline bool IsTwoOrThree(int seated) { return seated == 2 || seated == 3; }
inline bool IsNotPoker(int game) { return RoomConfigMgr::Instance().GetRoomType(game) != ROOM_TYPE::POKER; }

// The rule that allows a series of rooms (连开可选), in provinces that don't use the id kSeriesOptional.
constexpr int kOtherSeriesOptional = 210005;
inline const NumberById kUsualRounds = {{1, 4}, {2, 8}, {3, 16}, {10, 16}};  // number of rounds by roundId

DECLARE_PROVINCE_OBJECTS(Province province)
