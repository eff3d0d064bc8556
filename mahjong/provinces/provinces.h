#pragma once
#include "room/lookup.h"

// The tables of the provinces' classes, for AddRooms.
namespace mahjong {

extern const RoomSpace common;  // what provinces have alike; a row of the same name in a province's own table hides it

namespace shanxi {
extern const RoomSpace classes, shared;
}

namespace gansu {
extern const RoomSpace classes, shared;
}

}  // namespace mahjong
