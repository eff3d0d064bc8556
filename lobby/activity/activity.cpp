#include "activity.h"

#include "core/ui/ui_manager.h"
#include "sdk/start.h"

void UIAct_Main::OpenActivity(Tab tab) {
  UIManager::Instance().OpenWindow("Activity/UIAct_Main", static_cast<int>(tab));
}

void UIAct_Main::ChangeActUI(int idx) {
  const bool isReview = ReviewCfg::isReview();
  const int shown = isReview ? SignInRewards : idx;
  BtnIdx.at(DailyTasks)->Show(!isReview);
  for (int tab = 0; tab < static_cast<int>(layers.size()); ++tab) {
    SelectIdx.at(tab)->Show(tab == shown);
    layers[tab]->Show(false);  // what opens asks, also if its tab is pressed again
    layers[tab]->Show(tab == shown);
  }
  mainText->text = shown == DailyTasks ? "今日零点任务重置" : "活动结束时间：每月1日零点";
}
