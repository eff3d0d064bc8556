#include "module_seting.h"

#include "core/storage/user_default.h"
#include "core/ui/ui_manager.h"
#include "core/ui/utils.h"
#include "data/audio/audio_manager.h"
#include "sdk/device.h"

constexpr const char *kMusic = "AUDIO_MUSICVOLUME", *kSound = "AUDIO_EFFECTVOLUME";

ModuleSeting::ModuleSeting()
    : m_SoundValue(UserDefault::Instance().GetFloatByKey(kSound, 1)),
      m_MusicValue(UserDefault::Instance().GetFloatByKey(kMusic, 1)) {
  ReadLooks();
}

void ModuleSeting::ReadLooks() {
  const bool large = UserDefault::Instance().GetIntByKey("SWITCH_CARD", 0) == 1;
  UIUtils::mjResPath = large ? "Room_game_mahjong_tiles1/" : "Room_game_mahjong_tiles/";
  AppInfo::Is3d = UserDefault::Instance().GetIntByKey("ROOM_MODEL3D", 0) == 1;
}

void ModuleSeting::Show(Arg fromRoom) {
  IsFromRoom = fromRoom.As<bool>();
  UIManager::Instance().OpenWindow(UIDef::UI_SETING);
}

void ModuleSeting::OnSoundChanged(float value) {
  m_SoundValue = value;
  AudioManager::Instance()->ModifyEffectVlume(value);
}

void ModuleSeting::OnMusicChanged(float value) {
  m_MusicValue = value;
  AudioManager::Instance()->ModifyBackgroundVolume(value);
}

void ModuleSeting::StoreVolumes() {
  UserDefault::Instance().SetFloatForKey(kMusic, m_MusicValue);
  UserDefault::Instance().SetFloatForKey(kSound, m_SoundValue);
}
