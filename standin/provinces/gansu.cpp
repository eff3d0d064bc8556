#include "editions/provinces/gansu.h"

#include "standin/steps.h"

namespace standin::gansu {

using namespace ::gansu;

static GameRules Rules(const Desk& desk) {
  GameRules game{.chows = false, .ting = true};
  if (desk.Has(kRedWild)) game.wild = {kRedAsWind};
  game.bets = desk.Has(kWithYuZi);
  if (desk.round_id == kPots) game.pot = kPots;
  return game;
}

static ProvinceServer::Messages Adapt(const MahjongRoom& room, int id, Json message) {
  if (id == sent::Connection) return {};  // mahjong rooms don't report lost connections in this province
  if (room.rules.pot) {                   // the room has no fixed number of hands
    if (id == sent::Room) message["m_round_num"] = 0;
    if (id == sent::Round) message["m_curMaxCircle"] = 0;
  }
  return {{id, message}};
}

static bool OnMessage(MahjongRoom& room, int seat, int id, Value message) {
  constexpr int kBet = 73;
  if (id != kBet) return false;
  AcceptBet(room, seat, message["m_flag"].Int());
  return true;
}

const ProvinceServer province_server{
    .edition = "Gansu",
    .joined = {.game = kHuashui, .rules = {kRedWild}},
    .auto_play_on = 1,
    .Rules = Rules,
    .Adapt = Adapt,
    .AddHints = [](Json& turn, const std::vector<Hint>& hints) { SplitHints(turn, "m_outCards", hints); },
    .AddWin =
        [](Json& report, const Won& win) {
          report[Numbered("m_hucards", win.seat)] = ToPairs({win.tile});
          report[Numbered("m_hu", win.seat + 1)] = Json::array({win.names});
        },
    .codes = {},  // empty: the province's codes equal the values of Action
    .OnMove = SendReadyStates,
    .OnReconnect = SendReadyStates,
    .OnHandEnd = SendBonusTilesInTheNorth,
    .OnMessage = OnMessage,
};

const ReplayFormat replay_format{
    .edition = "Gansu",
    .codes = with_bu,
    .between_rules = ',',
    .bets_at_end = true,
    .tail = 1,
    .red = kRedDragon,
    .game = kHuashui,
    .rules = {kRedWild, kWithYuZi},
    .between = bonuses,
    .end = wins,
};

}  // namespace standin::gansu
