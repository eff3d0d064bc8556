#pragma once
#include "core/module.h"

// Opens the settings, from the hall or from a table.
class ModuleSeting : public BusinessModule {
 public:
  static inline bool (*MayDismiss)() = [] { return false; };  // the room that is played; the room answers

  ModuleSeting() { ReadLooks(); }
  void Show(Arg fromRoom) override;

  static constexpr const char *kFaces = "SWITCH_CARD", *kSpace = "ROOM_MODEL3D";  // where the looks are stored
  void ReadLooks();  // of tiles and tables. One that is open changes at once

  bool IsFromRoom = false;
};
