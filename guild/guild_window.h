#pragma once
#include "clubs.h"
#include "core/ui/panel.h"

// A window about one club: the one that is current when it opens. It closes when another one is, or none.
class UIGuildWindow : public UIWindows {
 public:
  void Open(Arg arg) override;
  int GuildId() const { return guildId_; }

 private:
  void Follow();
  int guildId_ = 0;
};

// The club whose window this is, or is a part of.
int GuildIdOf(const Component& part);
std::optional<V1_INFO_RESP_GUILDS> GuildOf(const Component& part);  // none: it is gone, and the window closes
