#pragma once
#include "room/lookup.h"

// Gold-coin mahjong, on the plug-in connection: the same page for all editions, with three styles that add to it.
namespace mahjong::gold {

extern const RoomSpace classes, blood, ghost, stab;

}  // namespace mahjong::gold
