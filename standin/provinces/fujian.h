#pragma once
#include "standin/table.h"

namespace dealer::fujian {

// What it says alike at tables of tiles and of cards.
Dialect::Messages SayInFujian(const Table& table, int id, Json message);

}  // namespace dealer::fujian
