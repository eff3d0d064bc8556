#pragma once
#include "choices.h"
#include "core/lists/recycling_list.h"
#include "core/ui/panel.h"
#include "guild/service.h"

// Who gave room cards to the club, in the last seven days.
class UIGuildAddHistoryView : public UIWindows {
 public:
  Ref<UIChoices> ahsview;
  Ref<RecyclingList> ahTableView;
  Ref<Node> textTip;  // nobody did
  SETTINGS(UIWindows, ahsview, ahTableView, textTip)

  void Start() override;

 private:
  void OnChangeGuildAddTime();
  LatestQuestion question_;
};
