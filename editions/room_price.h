#pragma once
#include "province.h"

// Returns the price of an existing room in room cards, as a text like 房卡x3; empty: unknown. `round_id` is only used
// if no option has a name like 8局 for this number of rounds.
std::string PriceOfRoom(int game, const Rules& rules, int rounds, int round_id, Pment payment);
