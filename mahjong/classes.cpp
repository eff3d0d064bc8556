#include "classes.h"

#include "report/sections.h"

using namespace mahjong;

std::vector<NamedClass> MahjongClasses() {
  return {
      Panel<UIRoundReport>("Game.Module.RoundReport.UIRoundReport", {"RoundReport/UIRoundReport"}),
      Panel<UIRoundCell>("Game.Module.RoundReport.UIRoundCell"),
      Panel<UIMJGroup>("Game.Module.RoundReport.UIMJGroup"),
      Panel<UiRoundMJCard>("Game.Module.RoundReport.UiRoundMJCard"),
      Panel<UIRoundBird>("Game.Module.RoundReport.UIRoundBird",
                         {"RoundReport/UIRoundBird", "RoundReport/UIRoundMa", "RoundReport/UIRoundZhuoji"}),
      Panel<UIRoundGhostCard>("Game.Module.RoundReport.UIRoundGhostCard", {"RoundReport/UIRoundGhostCard"}),
      Panel<UIRoundText>("Game.Module.RoundReport.UIRoundText", {"RoundReport/UIRoundText"}),
      Panel<UIAhBuHua>("Game.Module.RoundReport.UIAhBuHua", {"RoundReport/UIAhBuHua"}),
      Panel<UIAhCall>("Game.Module.RoundReport.UIAhCall", {"RoundReport/UIAhCall"}),
  };
}
