#include "editions/provinces/ningxia.h"
#include "standin/poker_doudizhu.h"

namespace standin {

static ProvinceServer::Messages AdaptForCards(const Room& room, int id, Json message) {
  static const std::map<int, int> ids{{sent::Room, 304},     {cards::Deal, 313},      {cards::BidRequest, 314},
                                      {cards::Bid, 315},     {cards::Landlord, 316},  {cards::Turn, 306},
                                      {cards::Played, 308},  {cards::Report, 311},    {cards::State, 305},
                                      {cards::Surplus, 312}, {sent::FinalReport, 303}};
  static const std::map<int, int> kStates{
      {states::Waiting, 1}, {states::Playing, 3}, {states::Played, 1}, {states::Bidding, 4}};
  switch (id) {
    case cards::Warning:
    case sent::ScoreTable: return {};  // this server sends neither warnings nor a score table
    case cards::BidRequest:
    case cards::Bid: message["m_operType"] = int(!room.desk().Has(::ningxia::kBidWithoutPoints)); break;
    case cards::State: message["m_state"] = kStates.at(message["m_state"]); break;
  }
  return ToCommonFormat(ids, id, std::move(message));
}

enum { kUpToThree = 3, kUpToFour = 4, kUpToFive = 5, kByPoints = 11 };  // rule ids

static PokerRules RulesOf(int game, decltype(PokerRules::Open) open) {
  return {.edition = "Ningxia",
          .game = game,
          .points = kByPoints,
          .caps = {{kUpToThree, 3}, {kUpToFour, 4}, {kUpToFive, 5}},
          .Open = open,
          .Adapt = AdaptForCards,
          .received_ids = {{307, received::Play}, {301, received::Bid}}};
}
static PokerRules Zhuaer(int game) {
  PokerRules rules = RulesOf(game, OpenRoom<PokerRoom>);
  rules.Each = EachGets<16>;
  rules.Deck = PaoDeKuaiDeck;
  rules.play_rules = kFreerPlays;
  rules.factors = {{kBomb, 1}};
  rules.too_low = 12;
  return rules;
}
const std::vector<PokerRules> ningxia_cards{RulesOf(::ningxia::kDouDiZhu, OpenRoom<DouDiZhuRoom>),
                                            Zhuaer(::ningxia::kZhuaer)};

}  // namespace standin
