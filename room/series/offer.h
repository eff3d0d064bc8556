#pragma once
#include "core/ui/texts.h"

// Stands beside the table: a button, and a bubble that says what it is for. Whoever closes the bubble of one offer
// twice isn't shown it again that day, unless he presses the button.
class TableOffer : public Component {
 public:
  std::string CloseKey;  // under which that day is kept
  Ref<Node> button, bubble;
  Ref<TimedTransText> tips;
  SETTINGS(Component, CloseKey, button, bubble, tips)
  CLICKS(Component, ClickClose, ClickBtn)

  void Awake() override;
  void Offer();
  void Withdraw();
  void ClickClose();
  virtual void ClickBtn() { bubble->Show(!bubble->Shown()); }

 protected:
  virtual std::vector<std::string> Hints() const = 0;  // take turns

 private:
  int closeCount = 0;  // since it was offered; kClosings from the start, if that was reached earlier today
};
