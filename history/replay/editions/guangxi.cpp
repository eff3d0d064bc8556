#include "editions.h"
#include "mahjong/provinces/wild.h"

namespace mahjong::replay::guangxi {

const RecordAdapter record{
    .name = "Guangxi",
    .coms = Join({{{"INIT_RECORD_BY_PLAYTYPE", INIT_RECORD_BY_PLAYTYPE, WildAtTable(mahjong::guangxi::TellWild)},
                   {"VIDEO_OPER_EAT", 10, Chow(Second)},
                   {"VIDEO_OPER_BU_HUA", 11, ReplaceFlower},
                   {"VIDEO_OPER_ZHUAMA", 61, LayBirds}},
                  Usual()}),
};

}  // namespace mahjong::replay::guangxi
