#pragma once
#include "core/ui/panel.h"

// The hall's activities, one on each tab.
class UIAct_Main : public UIWindows {
 public:
  enum Tab { DailyTasks, SignInRewards };  // as the layout numbers them

  std::vector<Ref<Node>> BtnIdx, SelectIdx, layers;
  Ref<Text> mainText;
  SETTINGS(UIWindows, BtnIdx, SelectIdx, layers, mainText)
  CLICKS(UIWindows, ChangeActUI)

  static void OpenActivity(Tab tab);
  void OnOpen(Arg tab) override { ChangeActUI(tab.As<int>()); }
  void ChangeActUI(int idx);
};
