#pragma once
#include "core/ui/panel.h"
#include "module_anti_addiction.h"

struct ViewData {
  std::string evtmsg;
  Addict addict;
  bool needAuth = false;  // the player has to say first how old he is
};

// Why no room can be created now.
class UIAntiAddiction : public UIWindows {
 public:
  Ref<Node> state1, state2, clock;
  Ref<Text> Text_title, clockTime;
  SETTINGS(UIWindows, state1, state2, clock, Text_title, clockTime)
  CLICKS(UIWindows, OnRealName)

  void Awake() override;
  void OnOpen(Arg arg) override;
  void Update() override;
  void OnRealName();

 private:
  float left_ = 0;  // seconds until play may go on
};
