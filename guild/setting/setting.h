#pragma once
#include "core/ui/panel.h"
#include "guild/clubs.h"

enum class SettingType : int { Basic, Wanfa, LittleBalckRoom, Recording, BanitRoom };

// What a tab opens. It takes or fetches its data whenever it is shown.
class GuildSettingPanel : public Component {
 public:
  virtual void OnShow() = 0;
};

// The current club's settings.
class UIGuildSetting : public UIWindows {
 public:
  std::vector<Ref<Node>> tabs, SelectIdx;  // in the order of SettingType
  std::vector<Ref<GuildSettingPanel>> panels;
  Ref<Text> guildName;
  SETTINGS(UIWindows, tabs, SelectIdx, panels, guildName)
  CLICKS(UIWindows, ClickChangeTab, OnKefu)

  void Awake() override;
  void OnOpen(Arg play) override;
  void ClickChangeTab(int tab);
  void OnKefu();

 private:
  int guildId_ = 0;
};

// With a desk's GuildRoomData, whoever may do so gets a button for it. Settings that are open stay as they are.
void ShowGuildSetting(Arg play = {});
void CloseGuildSetting();
V1_INFO_RESP_GUILDS CurrentGuild();  // whose settings they are
