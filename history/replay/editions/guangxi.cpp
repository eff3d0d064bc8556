#include "editions.h"
#include "mahjong/provinces/wild.h"

namespace mahjong::replay::guangxi {

const RecordAdapter record{
    .name = "Guangxi",
    .handlers = JoinHandlers({{{"INIT_RECORD_BY_PLAYTYPE", INIT_RECORD_BY_PLAYTYPE,
                                ActionSettingWildByFirstRevealedTile(mahjong::guangxi::DetermineAndShowWildTiles)},
                               {"VIDEO_OPER_EAT", 10, ActionMeldingChow(SecondTile)},
                               {"VIDEO_OPER_BU_HUA", 11, ReplaceFlower},
                               {"VIDEO_OPER_ZHUAMA", 61, AddBonusTilesToDiscards}},
                              UsualHandlers()}),
};

}  // namespace mahjong::replay::guangxi
