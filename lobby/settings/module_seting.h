#pragma once
#include "core/module.h"

// Opens the settings, from the hall or from a table, and keeps the volumes.
class ModuleSeting : public BusinessModule {
 public:
  static inline bool (*MayDismiss)() = [] { return false; };  // the room that is played; the room answers

  ModuleSeting();
  void Show(Arg fromRoom) override;
  void OnSoundChanged(float value);
  void OnMusicChanged(float value);
  void StoreVolumes();
  void ReadLooks();  // of tiles and tables. One that is open changes at once

  float m_SoundValue = 1, m_MusicValue = 1;
  bool IsFromRoom = false;
};
