#pragma once
#include "province.h"

// Returns the price of an existing room in room cards, as a text like 房卡x3; empty: unknown. `round_id` is only used
// if no option has a name like 8局 for this number of rounds.
std::string PriceOfRoom(int game, const Rules& rules, int rounds, int round_id, Pment payment);
// The price as a sentence for a question, such as "共需房卡x3。"; empty if it is unknown.
std::string PriceSentence(int game, const Rules& rules, int rounds, Pment payment);
