#include "editions/provinces/ningxia.h"
#include "standin/poker_doudizhu.h"

namespace dealer {

static Dialect::Messages SayAtCards(const Table& table, int id, Json message) {
  static const std::map<int, int> ids{{30, 304},  {431, 313}, {432, 314}, {434, 315}, {435, 316}, {436, 306},
                                      {438, 308}, {440, 311}, {441, 305}, {442, 312}, {80, 303}};
  static const std::map<int, int> kStates{{1, 1}, {2, 3}, {3, 1}, {4, 4}};  // it waits, plays, has played, still bids
  constexpr int kWarning = 331, kRecords = 255;
  switch (id) {
    case kWarning:
    case kRecords: return {};  // its tables have neither
    case 432:
    case 434: message["m_operType"] = int(!table.desk().Has(::ningxia::kCalls)); break;
    case 441: message["m_state"] = kStates.at(message["m_state"]); break;
  }
  return InCommonWords(ids, id, std::move(message));
}

static PokerWay Way(int game, decltype(PokerWay::Open) open) {
  return {.edition = "Ningxia",
          .game = game,
          .points = 11,
          .caps = {{3, 3}, {4, 4}, {5, 5}},
          .Open = open,
          .Say = SayAtCards,
          .heard = {{307, 437}, {301, 433}}};
}
static PokerWay Zhuaer(int game) {
  PokerWay way = Way(game, OpenRoom<PokerRoom>);
  way.Each = EachGets<16>;
  way.Deck = PaoDeKuaiDeck;
  way.factors = {{14, 1}};
  return way;
}
const std::vector<PokerWay> ningxia_cards{Way(::ningxia::kDouDiZhu, OpenRoom<DouDiZhuRoom>),
                                          Zhuaer(::ningxia::kZhuaer)};

}  // namespace dealer
