#include "dialects.h"

namespace dealer {

Json ToPair(Tile tile) { return Json::array({tile / 10, tile % 10}); }
Json ToPairs(const Tiles& tiles) { return ToList(tiles, ToPair); }

Json ToData(const std::vector<Hint>& hints) {
  return ToList(hints, [](const Hint& hint) {
    return Json{{"m_tip", 0},
                {"m_outcard", hint.discard},
                {"m_huAll", int(hint.waits.size() == Kinds().size())},
                {"m_tingcard", ToList(hint.waits, [](const Hint::Wait& wait) {
                   return Json{{"m_fan", wait.fan}, {"m_num", wait.left}, {"m_card", wait.tile}};
                 })}};
  });
}

static const Dialect dialects[] = {
    {.app = 13001,  // Shanxi
     .Deals = [](int game) { return game < 1000 && game != 20; },
     .HasWild = [](int game, const std::vector<int>& rules) { return Has(rules, 20) || game == 32; },
     .bets = 3,
     .club = "m_nTeamId",
     .trust = 326,
     .trusted = 327,
     .on = 0,
     .Hints = [](Json& turn, const std::vector<Hint>& hints) { turn["m_data"] = ToData(hints); },
     .Winner =
         [](Json& report, int seat, Tile tile, const std::vector<int>& names) {
           report["m_hucards"].push_back(ToPair(tile));
           report[Numbered("m_hu", seat + 1)] = names;
         }},
    {.app = 23001,  // Gansu
     .Deals = [](int game) { return game == 5; },
     .HasWild = [](int, const std::vector<int>& rules) { return Has(rules, 20); },
     .bets = 21,
     .club = "m_teamId",
     .trust = 213,
     .trusted = 214,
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
         }},
};

const Dialect* FindDialect(int app) {
  const auto found = std::ranges::find(dialects, app, &Dialect::app);
  return found == std::end(dialects) ? nullptr : found;
}

}  // namespace dealer
