#pragma once
#include "room/lookup.h"

// The tables of the provinces' classes, for AddRooms.
namespace mahjong {

namespace shanxi {
extern const RoomSpace classes, shared;
}

namespace gansu {
extern const RoomSpace classes, shared;
}

}  // namespace mahjong
