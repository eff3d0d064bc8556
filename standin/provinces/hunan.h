#pragma once
#include "standin/table.h"

namespace dealer::hunan {

// What it says alike at tables of tiles and of cards.
Dialect::Messages SayInHunan(const Table& table, int id, Json message);

}  // namespace dealer::hunan
