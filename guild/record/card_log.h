#pragma once
#include "core/lists/recycling_list.h"
#include "guild/choices.h"
#include "guild/guild_window.h"

// Who gave room cards to the club on one of the last seven days.
class UIGuildAddHistoryView : public UIGuildWindow {
 public:
  Ref<UIChoices> ahsview;
  Ref<RecyclingList> ahTableView;
  Ref<Node> textTip;  // nobody did
  SETTINGS(UIGuildWindow, ahsview, ahTableView, textTip)

  void Start() override;

 private:
  void OnChangeGuildAddTime();
  uint32_t opened_ = 0;  // in Unix seconds: the days are counted from there, also after midnight
  LatestQuestion question_;
};
