#pragma once
#include "guild/choices.h"
#include "guild/guild_window.h"

bool MaySeeRanking();  // of the current club

// What was played in the club: totals, the ranking, the games.
class UIGuildRecord : public UIGuildWindow {
 public:
  Ref<UIChoices> recordSelectView;
  Ref<Node> statistics, ranking, history;
  SETTINGS(UIGuildWindow, recordSelectView, statistics, ranking, history)

  void Start() override;

 private:
  void Choose();
};
