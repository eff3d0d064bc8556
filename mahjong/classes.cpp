#include "classes.h"

#include "bets/bets.h"
#include "decisions/buttons.h"
#include "hud/background.h"
#include "hud/buttons.h"
#include "hud/seats.h"
#include "provinces/provinces.h"
#include "report/sections.h"
#include "table/scene.h"
#include "table/space_tiles.h"
#include "table/touch.h"
#include "ting/ting.h"

using namespace mahjong;

std::vector<NamedClass> MahjongClasses() {
  AddRooms({&common, &shanxi::classes, &shanxi::shared, &gansu::classes, &gansu::shared});
  return {
      Panel<MJRoomScene>("Game.Module.Room.Mahjong.MJRoomScene", {"Room/MjRoomScene", "Room/MjRoomScene3D"}),
      Panel<FlatTiles>("Game.Module.Room.Mahjong.FlatTiles"),
      Panel<SpaceTiles>("Game.Module.Room.Mahjong.SpaceTiles"),
      Panel<TouchHandler>("Game.Module.Room.Mahjong.TouchHandler"),
      Panel<mahjong::UIRoomPlayers>("Game.Module.Room.Mahjong.UIRoomPlayers"),
      Panel<mahjong::UIRoomPlayer>("Game.Module.Room.Mahjong.UIRoomPlayer"),
      Panel<UIRoomBackgroud>("Game.Module.Room.Mahjong.UIRoomBackgroud"),
      Panel<UIRoomIndex>("Game.Module.Room.Mahjong.UIRoomIndex"),
      Panel<UIRoomButtons>("Game.Module.Room.Mahjong.UIRoomButtons", {"Room/UI/UIRoomButtons"}),
      Panel<MjDecision>("Game.Module.Room.Mahjong.MjDecision", {"Room/MJDecision"}),
      Panel<DecisionWay>("Game.Module.Room.Mahjong.DecisionWay", {"Room/DecisionWay"}),
      Class<BusinessModule, TingHandler>("Game.Module.Ting.TingHandler"),
      Panel<UITing>("Game.Module.Ting.UITing", {"Room/UITing", "Room/UITingSimple"}),
      Panel<TingCell>("Game.Module.Ting.TingCell"),
      Panel<UIPaoZi>("Game.Module.PaoZi.UIPaoZi", {"Room/PaoZi", "Room/YuZi"}),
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
