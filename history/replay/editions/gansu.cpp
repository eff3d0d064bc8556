#include "editions/provinces/gansu.h"

#include "editions.h"
#include "mahjong/bets/bets.h"

namespace mahjong::replay::gansu {

// In records, dragons are a suit of their own (5); in live games, they belong to the winds.
static Tile WildOf(int game, int rule) {
  return game == ::gansu::kHuashui && rule == ::gansu::kRedWild ? kRedDragon : Tile();
}

const RecordAdapter record{
    .name = "Gansu",
    .text = {.rules = ',', .tail = 1, .bets = true, .viewer_nearest = false},
    .coms = JoinRows({{{"INIT_RECORD_BY_PLAYTYPE", INIT_RECORD_BY_PLAYTYPE, SetWildByRule(WildOf)},
                       {"REFRESH_CARD", REFRESH_CARD, DealWithBets(kYuZi, ::gansu::kWithYuZi)}},
                      NorthernKongRows(),
                      BonusRows(),
                      UsualRows()}),
};

}  // namespace mahjong::replay::gansu
