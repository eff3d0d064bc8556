#pragma once
#include "guild/guild_window.h"

enum class SettingType : int { Basic, Wanfa, LittleBalckRoom, Recording, BanitRoom };

// What a tab opens. It takes or fetches its data whenever it is shown.
class GuildSettingPanel : public Component {
 public:
  virtual void OnShow() = 0;
};

class UIGuildSetting : public UIGuildWindow {
 public:
  std::vector<Ref<Node>> tabs, SelectIdx;  // like the panels, in the order of SettingType
  std::vector<Ref<GuildSettingPanel>> panels;
  Ref<Text> guildName;
  SETTINGS(UIGuildWindow, tabs, SelectIdx, panels, guildName)
  CLICKS(UIGuildWindow, ClickChangeTab, OnKefu)

  void OnOpen(Arg play) override;
  void ClickChangeTab(int tab);
  void OnKefu();
};

// With a recommended GuildRoomData the club gets a button like it at once: only for its managers, which the caller
// checks. Settings that are open stay as they are, and add nothing.
void ShowGuildSetting(Arg play = {});
void CloseGuildSetting();
