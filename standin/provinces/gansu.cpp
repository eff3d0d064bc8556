#include "standin/dialects.h"

namespace dealer {

const Dialect gansu{
    .edition = "Gansu",
    .Deals = [](int game) { return game == 5; },
    .HasWild = [](int, const std::vector<int>& rules) { return Has(rules, 20); },
    .bets = 21,
    .on = 1,
    .Hints =
        [](Json& turn, const std::vector<Hint>& hints) {
          turn["m_outCards"] = ToList(hints, [](const Hint& hint) { return ToPair(hint.discard); });
          turn["m_outCardToHuCards"] = ToList(hints, [](const Hint& hint) {
            return Json{{"m_tingCard", ToList(hint.waits, [](const Hint::Wait& wait) {
                           return Json::array({wait.tile / 10, wait.tile % 10, wait.left, wait.fan});
                         })}};
          });
        },
    .Winner =
        [](Json& report, int seat, Tile tile, const std::vector<int>& names) {
          report[Numbered("m_hucards", seat)] = ToPairs({tile});
          report[Numbered("m_hu", seat + 1)] = Json::array({names});
        },
};

}  // namespace dealer
