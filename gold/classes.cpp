#include "classes.h"

#include "hall.h"
#include "match/pages.h"
#include "match/progress.h"
#include "sign_in.h"
#include "ui_gold_main.h"

std::vector<NamedClass> GoldClasses() {
  return {
      Class<BusinessModule, ModuleGoldLogin>("Game.Module.GoldLogin.ModuleGoldLogin"),
      Class<BusinessModule, ModuleGoldMain>("Game.Module.GoldCollectMain.ModuleGoldMain"),
      Panel<UIGoldMain>("Game.Module.GoldCollectMain.UIGoldMain", {"GoldCollectMain/UIGoldMain"}),
      Panel<UIGoldRoomType>("Game.Module.GoldCollectMain.UIGoldRoomType"),
      Panel<UIElement>("Game.Module.GoldCollectMain.UIElement"),
      Class<BusinessModule, ModuleMatchHall>("Game.Module.Match.ModuleMatchHall"),
      Panel<UIMatchHall>("Game.Module.Match.UIMatchHall", {"Match/UIMatchHall"}),
      Panel<UIMatchTableView>("Game.Module.Match.UIMatchTableView"),
      Panel<UIMatchItem>("Game.Module.Match.UIMatchItem"),
      Panel<UIMatchDetail>("Game.Module.Match.UIMatchDetail", {"Match/UIMatchDetail"}),
      Panel<PageInfo>("Game.Module.Match.PageInfo"),
      Panel<ToggleCost>("Game.Module.Match.ToggleCost"),
      Panel<RewardTableView>("Game.Module.Match.RewardTableView"),
      Panel<RewardItem>("Game.Module.Match.RewardItem"),
      Panel<UIMatchWait>("Game.Module.Match.UIMatchWait", {"Match/UIMatchWait"}),
      Panel<UIMatchWaitMid>("Game.Module.Match.UIMatchWaitMid", {"Match/UIMatchWaitMid"}),
      Panel<UIMatchStage>("Game.Module.Match.UIMatchStage"),
      Panel<UIMatchRecord>("Game.Module.Match.UIMatchRecord", {"Match/UIMatchRecord"}),
      Panel<UIMatchRoundReport>("Game.Module.Match.UIMatchRoundReport", {"Match/UIMatchRoundReport"}),
      Panel<MatchRoundReportItem>("Game.Module.Match.MatchRoundReportItem"),
      Panel<MatchRoomInfo>("Game.Module.Match.MatchRoomInfo", {"Match/MatchRoomInfo"}),
      Panel<UIMatchReward>("Game.Module.Match.UIMatchReward", {"Match/UIMatchReward"}),
      Panel<UIMatchSignUp>("Game.Module.Match.UIMatchSignUp", {"Match/UIMatchSignUp"}),
  };
}
