#pragma once
#include "mahjong/wild/wild.h"

// What is wild in a hand, for its page and for replays. The tile that was turned up tells it, or without one a rule.
// Unless that tile `flips`, it lies there at once.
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
