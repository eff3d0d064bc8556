#include "editions/provinces/guangdong.h"
#include "standin/poker.h"
#include "standin/steps.h"

// What Guangdong's card rooms say, and PaoDeKuai.
namespace dealer {

Dialect::Messages SayInGuangdong(const Table& table, int id, Json message) {
  if (id == says::Records) return {};  // its tables don't list the hands before
  if (id != says::LastReport) return {{id, std::move(message)}};
  if (table.desk().game == ::guangdong::kDouDiZhuForTwo) {
    Rename(message, "m_best", "m_zimo");
  } else {
    Rename(message, "m_bomb", "m_agang");  // first: the next one takes its key
    Rename(message, "m_best", "m_bomb");
    Rename(message, "m_win", "m_mgang");
  }
  if (table.plan().series == 1 || message["m_lastGame"] != 1) return {{id, std::move(message)}};
  const Json sum{{"userid", message["m_id"]}, {"nick", message["m_nike"]}, {"historyData", guangdong::Totals(table)}};
  return {{id, std::move(message)}, {guangdong::kSeriesEnds, sum}};
}

// ---- PaoDeKuai: whoever is out first wins, and each card that is left costs one ----

// Single cards are 1 and pairs 2, in a row 9 and 10; threes are 3 and planes 5, one more with what goes along.
int KindOfPaoDeKuai(const Play& play) {
  if (play.same == 4) return kPaoDeKuaiBomb + (play.extra > 0);
  if (play.same == 3) return (play.run > 1 ? 5 : 3) + (play.extra > 0);
  return play.run > 1 ? 8 + play.same : play.same;
}

Cards PaoDeKuaiDeck(const Desk&) {
  Cards deck = Deck(0, 52);
  for (const Card gone : {48, 49, 50, 47}) std::erase(deck, gone);  // three twos, and an ace
  return deck;
}

static PokerWay PaoDeKuai(int game) {
  return {.edition = "Guangdong",
          .game = game,
          .ids = kPaoDeKuaiIds,
          .Each = EachGets<16>,
          .Deck = PaoDeKuaiDeck,
          .Kind = KindOfPaoDeKuai,
          .factors = {{kPaoDeKuaiBomb, 1}},
          .lets = true,
          .surrenders = true,
          .unshuffled = game == ::guangdong::kPaoDeKuaiUnshuffled,
          .Opens = [](const Desk&) { return PokerWay::Opening{.card = kDiamondThree, .refusal = 2}; },
          .Must = [](const Desk&) { return true; },
          .Open = OpenRoom<PokerRoom>};
}
const std::vector<PokerWay> paodekuai{PaoDeKuai(::guangdong::kPaoDeKuai), PaoDeKuai(::guangdong::kPaoDeKuaiUnshuffled)};

}  // namespace dealer
