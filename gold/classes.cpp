#include "classes.h"

#include "hall.h"
#include "match/pages.h"
#include "match/progress.h"
#include "sign_in.h"
#include "ui_gold_main.h"

std::vector<NamedClass> GoldClasses() {
  return WithComponents<UIGoldRoomType, UIElement, UIMatchTableView, UIMatchItem, PageInfo, ToggleCost, RewardTableView,
                        RewardItem, UIMatchStage, MatchRoundReportItem>({
      Class<BusinessModule, ModuleGoldLogin>("Game.Module.GoldLogin.ModuleGoldLogin"),
      Class<BusinessModule, ModuleGoldMain>("Game.Module.GoldCollectMain.ModuleGoldMain"),
      ComponentClass<UIGoldMain>({"GoldCollectMain/UIGoldMain"}),
      Class<BusinessModule, ModuleMatchHall>("Game.Module.Match.ModuleMatchHall"),
      ComponentClass<UIMatchHall>({"Match/UIMatchHall"}),
      ComponentClass<UIMatchDetail>({"Match/UIMatchDetail"}),
      ComponentClass<UIMatchWait>({"Match/UIMatchWait"}),
      ComponentClass<UIMatchWaitMid>({"Match/UIMatchWaitMid"}),
      ComponentClass<UIMatchRecord>({"Match/UIMatchRecord"}),
      ComponentClass<UIMatchRoundReport>({"Match/UIMatchRoundReport"}),
      ComponentClass<MatchRoomInfo>({"Match/MatchRoomInfo"}),
      ComponentClass<UIMatchReward>({"Match/UIMatchReward"}),
      ComponentClass<UIMatchSignUp>({"Match/UIMatchSignUp"}),
  });
}
