#pragma once
#include "engine/node.h"
#include "mahjong/mj_data.h"

namespace mahjong {

// Where a seat's tiles lie, in units of the table: read from marker nodes that stand in a layout. A row begins at its
// first marker, which also has the scale; the second one shows the step to the next tile.
class MJTilesReferPos {
 public:
  // On a tablet the hands keep to the edges of the screen, and `higher` is how much farther from its middle those are.
  MJTilesReferPos(const Node& markers, int displayIdx, bool is3d, float higher = 0);

  struct Row {
    Vec2 start, step;
    float scale = 1;
    Vec2 operator[](float i) const { return start + step * i; }
  };
  Row hold, out, group;
  Row hua;             // flowers lie flat on the screen, beside the seat's picture, in both kinds of table
  Vec2 outSpaceV;      // from a row of discards to the next
  Vec2 huaSpaceV;      // from a row of four flowers to the next; none: there is one row
  Vec2 showMjTilePos;  // a tile that is just played, and signs
  Vec2 holdSize;       // of a tile of the own hand
  Vec2 meldSpace;      // from tile to tile of a meld, as its player reads them

  Vec2 Discard(int i, int seats) const;
  Vec2 Flower(int i) const;
  struct Line {  // a hand behind its melds
    std::vector<Vec2> melds, tiles;
    Vec2 end;  // where the next tile would go
  };
  Line Lay(int melds, int tiles) const;
  void LayLike(const MJTilesReferPos& opposite);  // a hand that is nobody's here: as small as the others

 private:
  int displayIdx_;
  bool is3d_;
};

}  // namespace mahjong
