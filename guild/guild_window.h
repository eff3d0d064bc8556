#pragma once
#include "clubs.h"
#include "core/ui/panel.h"

// A window about the current club. It closes when another club becomes the current one, or the player has no club left.
class UIGuildWindow : public UIWindows {
 public:
  void Open(Arg arg) override {
    CloseWhenCurrentClubChanges();
    UIWindows::Open(arg);
  }
  int GuildId() const { return guildId_; }

 private:
  void CloseWhenCurrentClubChanges();
  void CloseIfClubChanged();
  int guildId_ = 0;
};

// Returns the id of the club whose window contains `part_of_window`.
int GuildIdOf(const Component& part_of_window);
// Returns the data of the club whose window contains `part_of_window`. Empty if the player is no longer a member of the
// club; the window then closes.
std::optional<V1_INFO_RESP_GUILDS> GuildOf(const Component& part_of_window);
