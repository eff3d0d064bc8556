#include "activity.h"

#include "core/ui/ui_manager.h"
#include "core/ui/utils.h"
#include "sdk/start.h"

void UIAct_Main::OpenActivity(Tab tab) {
  UIManager::Instance().OpenWindow("Activity/UIAct_Main", static_cast<int>(tab));
}

void UIAct_Main::ChangeActUI(int idx) {
  const bool isReview = ReviewCfg::isReview();
  const int shown = isReview ? SignInRewards : idx;
  BtnIdx.at(DailyTasks)->Show(!isReview);
  UIUtils::ShowOnly(SelectIdx, shown);
  layers.at(shown)->Show(false);  // each asks when it is shown, also if its tab is pressed again
  UIUtils::ShowOnly(layers, shown);
  mainText->text = shown == DailyTasks ? "今日零点任务重置" : "活动结束时间：每月1日零点";
}
