#pragma once
#include "choices.h"
#include "core/ui/panel.h"

bool MaySeeRanking();  // of the current club

// What was played in the club: totals, the ranking, the games.
class UIGuildRecord : public UIWindows {
 public:
  Ref<UIChoices> recordSelectView;
  Ref<Node> statistics, ranking, history;
  SETTINGS(UIWindows, recordSelectView, statistics, ranking, history)
  CLICKS(UIWindows, onClickBtnHelp)

  void Start() override;
  void onClickBtnHelp();

 private:
  void Choose();
};
