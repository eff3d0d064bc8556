#include "classes.h"

#include "auto/auto.h"
#include "desk_again/desk_again.h"
#include "dismiss/dismiss_room.h"
#include "fast_start/fast_start.h"
#include "gps/gps.h"
#include "hud/buttons.h"
#include "hud/displays.h"
#include "hud/player_info.h"
#include "hud/seats.h"
#include "report/score_table.h"
#include "report/ui_final_report.h"
#include "series/another_room.h"
#include "series/liankai.h"
#include "voice/voice.h"

std::vector<NamedClass> RoomClasses() {
  return WithComponents<UIRoomBackgroud, UIRoomPlayers, UIRoomPlayer, FreeSeats, UIRoomIndex, UIDianliang, UIAuto,
                        UIVoice, UIDeskAgainInfo, UIDeskAgainPlayer, UIBaPlayer, UIFinalReportBX, ReportItem,
                        ReportColumns, ReportDetailItem, UIHistoryRecordTableCell, UIHistoryRecordTableInfo>({
      Class<BusinessModule, ModuleRoom>("Game.Module.Room.ModuleRoom"),
      ComponentClass<UIRoom>({"Room/UIRoom"}),
      ComponentClass<UIRoomButtons>({"Room/UI/UIRoomButtons"}),
      ComponentClass<UIPlayerInfo>({"Room/UIPlayerInfo"}),
      Class<BusinessModule, FastStartHandler>("Game.Module.FastStart.FastStartHandler"),
      ComponentClass<UIFastStart>({"Room/UIFastStart"}),
      Class<BusinessModule, GPSHandler>("Game.Module.GPS.GPSHandler"),
      ComponentClass<UIGPS>({"Room/UIGPS"}),
      Class<BusinessModule, AutoHandler>("Game.Module.Auto.AutoHandler"),
      Class<BusinessModule, VoiceHandler>("Game.Module.Chat.VoiceHandler"),
      ComponentClass<UIDismissRoom>({"Room/UIDismissRoom"}),
      Class<BusinessModule, DeskAgainHandler>("Game.Module.DeskAgain.DeskAgainHandler"),
      Class<BusinessModule, LianKaiHandler>("Game.Module.Liankai.LianKaiHandler"),
      ComponentClass<UILiankai>({"Room/LianKai/UILianKai"}),
      ComponentClass<UIBa>({"Room/ZLYBa/UIBa"}),
      ComponentClass<UIBaDialog>({"Room/ZLYBa/UIBaDialog"}),
      ComponentClass<UIBaDisagreeDialog>({"Room/ZLYBa/UIBaDisagreeDialog"}),
      Class<BusinessModule, ModuleFinalReport>("Game.Module.FinalReport.ModuleFinalReport"),
      ComponentClass<UIFinalReport>({"FinalReport/UIFinalReport"}),
      Class<BusinessModule, ModuleHistoryRecordTable>("Game.Module.Room.HistoryRecordTable.ModuleHistoryRecordTable"),
      ComponentClass<UIHistoryRecordTable>({"Room/HistoryRecordTable/UIHistoryRecordTable"}),
  });
}
