#pragma once
#include "mahjong/wild/wild.h"

// What is wild in a hand where the tile that was turned up tells it, or else a rule. Replays ask for it, too.
namespace mahjong {

namespace anhui {
void TellWild(MJRoomData& room, Tile turned, bool flips = true);
}

namespace guangdong {
void TellWild(MJRoomData& room, Tile turned, bool flips = true);
}

namespace guangxi {
void TellWild(MJRoomData& room, Tile turned, bool flips = true);
}

namespace shanxi {
bool MakesDragonWild(int game, int rule);  // the red one
}

}  // namespace mahjong
