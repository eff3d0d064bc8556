#include "adaptation.h"

std::string TagManagerData::GetSortingLayer(int value) {
  constexpr const char* kNames[] = {"GAME_BG", "GAME_PLAY", "GAME_UI", "UGUI_UI", "UGUI_TIPS", "UGUI_LOADING"};
  return value >= 0 && value < static_cast<int>(std::size(kNames)) ? kNames[value] : "";
}
