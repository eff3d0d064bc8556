#pragma once
#include "mahjong/wild/wild.h"

// These functions find out which tiles are wild in a hand, for rooms and for replays. This depends on the revealed tile
// or, if there is none, on a rule. `animated`: the revealed tile is shown with an animation.
namespace mahjong {

namespace anhui {
void DetermineAndShowWildTiles(MJRoomData& room, Tile revealed, bool animated = true);
}

namespace guangdong {
void DetermineAndShowWildTiles(MJRoomData& room, Tile revealed, bool animated = true);
}

namespace guangxi {
void DetermineAndShowWildTiles(MJRoomData& room, Tile revealed, bool animated = true);
}

namespace shanxi {
bool MakesRedDragonWild(int game, int rule);  // true if the rule makes the red dragon wild
}

}  // namespace mahjong
