#pragma once
#include <string>

// A mahjong tile as a report or the table shows it.
struct MjCardData {
  enum ShowType { HOLD, OUT };

  int Color = 0, Number = 0;  // as on the wire; 0: no tile
  int SeatIdx = 0;            // as a display index: whose set of pictures
  bool _isHide = false;
  int Count = 0;  // how many of them it stands for
  ShowType MCardType = HOLD;

  bool IsHid() const { return Color == 0 || Number == 0 || _isHide; }
  std::string GetImage() const;  // the sprite's name
};
