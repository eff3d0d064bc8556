#include "standin/dialects.h"

namespace dealer {

const Dialect shanxi{
    .edition = "Shanxi",
    .Deals = [](int game) { return game < 1000 && game != 20; },
    .HasWild = [](int game, const std::vector<int>& rules) { return Has(rules, 20) || game == 32; },
    .bets = 3,
    .club = "m_nTeamId",
    .trust = 326,
    .trusted = 327,
    .Hints = [](Json& turn, const std::vector<Hint>& hints) { turn["m_data"] = ToData(hints); },
    .Winner =
        [](Json& report, int seat, Tile tile, const std::vector<int>& names) {
          report["m_hucards"].push_back(ToPair(tile));
          report[Numbered("m_hu", seat + 1)] = names;
        },
};

}  // namespace dealer
