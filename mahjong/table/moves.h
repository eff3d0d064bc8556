#pragma once
#include "mj_card.h"

namespace mahjong {

// Moves tiles to their places: drawn tiles, sorted ones, and those of a meld. The table lists its tiles for each frame.
// If a tile has another place than before, it moves there from where it was shown. So nothing waits for a movement, and
// code that changes the players' tiles needn't know about it.
class TileMoves {
 public:
  // Compares the tiles with those of the last call. `dealt`: new tiles arrive in groups of four.
  void Follow(const std::vector<MjCard>& cards, bool dealt, bool is3d);
  void End() { *this = {}; }  // the tiles of the next call are at their places at once
  // Where a tile is shown that belongs to this player and has this place.
  Vec2 ShownPosition(int display_index, Vec2 place) const;
  void AddLeavingTiles(std::vector<MjCard>& cards) const;  // those that the player has given away in an exchange
  bool IsMoving(int display_index, Vec2 place) const { return Find(display_index, place); }

 private:
  struct Spot {  // a tile at its place
    Tile tile;
    int owner;  // display index
    SHWOTYPE type;
    Height height;
    Vec2 place;
    bool operator==(const Spot&) const = default;
  };
  struct Move {
    int owner;
    Vec2 from, to;
    double begins;
  };
  struct Leaving {
    Tile tile;
    Vec2 from;
    double began;
  };
  const Move* Find(int owner, Vec2 place) const;
  Vec2 FormerPosition(const Spot& was, const Spot& is, bool is3d) const;
  static std::vector<const Spot*> FindTilesAgain(const std::vector<Spot>& before, const std::vector<Spot>& now);

  std::vector<Spot> spots_;
  std::vector<Move> moves_;
  std::vector<Leaving> leaving_;
};

}  // namespace mahjong
