#pragma once
#include "core/ui/panel.h"

// The screen UI's page over a table. What a kind of game shows there is put into it.
class UIRoom : public UIWindows {
 public:
  void OnOpen(Arg arg) override {
    UIWindows::OnOpen(arg);
    SetZOrder(Order::UI_ROOM, UI_LAYER::UI);
  }
};

// How full the battery is; asked every ten seconds.
class UIDianliang : public Component {
 public:
  Ref<Node> level;
  SETTINGS(Component, level)
  void Update() override;

 private:
  float pastTime = -1;
};
