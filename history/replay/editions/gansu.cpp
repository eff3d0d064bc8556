#include "editions/provinces/gansu.h"

#include "editions.h"
#include "mahjong/bets/bets.h"

namespace mahjong::replay::gansu {

// In records, dragons are a suit of their own (5); in live games, they belong to the winds.
static Tile WildTileByRule(int game, int rule) {
  return game == ::gansu::kHuashui && rule == ::gansu::kRedWild ? kRedDragon : Tile();
}

const RecordAdapter record{
    .name = "Gansu",
    .format = {.rule_separator = ',', .trailing_segments = 1, .has_bets = true, .viewer_nearest = false},
    .handlers = JoinHandlers({{{"INIT_RECORD_BY_PLAYTYPE", INIT_RECORD_BY_PLAYTYPE, ActionSettingWild(WildTileByRule)},
                               {"REFRESH_CARD", REFRESH_CARD, ActionDealingAndShowingBets(kYuZi, ::gansu::kWithYuZi)}},
                              NorthernKongAndOfferHandlers(),
                              OpeningHandAndKongRevealHandlers(),
                              UsualHandlers()}),
};

}  // namespace mahjong::replay::gansu
