#include "classes.h"

#include "hall.h"
#include "match/pages.h"
#include "match/progress.h"
#include "sign_in.h"
#include "ui_gold_main.h"

std::vector<NamedClass> GoldClasses() {
  return WithParts<UIGoldRoomType, UIElement, UIMatchTableView, UIMatchItem, PageInfo, ToggleCost, RewardTableView,
                   RewardItem, UIMatchStage, MatchRoundReportItem>({
      Class<BusinessModule, ModuleGoldLogin>("Game.Module.GoldLogin.ModuleGoldLogin"),
      Class<BusinessModule, ModuleGoldMain>("Game.Module.GoldCollectMain.ModuleGoldMain"),
      Panel<UIGoldMain>({"GoldCollectMain/UIGoldMain"}),
      Class<BusinessModule, ModuleMatchHall>("Game.Module.Match.ModuleMatchHall"),
      Panel<UIMatchHall>({"Match/UIMatchHall"}),
      Panel<UIMatchDetail>({"Match/UIMatchDetail"}),
      Panel<UIMatchWait>({"Match/UIMatchWait"}),
      Panel<UIMatchWaitMid>({"Match/UIMatchWaitMid"}),
      Panel<UIMatchRecord>({"Match/UIMatchRecord"}),
      Panel<UIMatchRoundReport>({"Match/UIMatchRoundReport"}),
      Panel<MatchRoomInfo>({"Match/MatchRoomInfo"}),
      Panel<UIMatchReward>({"Match/UIMatchReward"}),
      Panel<UIMatchSignUp>({"Match/UIMatchSignUp"}),
  });
}
