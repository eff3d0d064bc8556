#pragma once
#include "standin/table.h"

namespace dealer::hainan {

// What it says alike at tables of tiles and of cards.
Dialect::Messages SayInHainan(const Table& table, int id, Json message);

}  // namespace dealer::hainan
