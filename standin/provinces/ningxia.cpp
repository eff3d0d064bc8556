#include "standin/steps.h"

namespace dealer::ningxia {

constexpr int kOneSuit = 19;  // the game, for two
constexpr int kRedWild = 11;  // the rule

static HandRules Rules(const Desk& desk) {
  HandRules rules{.ting = false};
  if (desk.game == kOneSuit) std::erase_if(rules.kinds, [](Tile tile) { return tile > 20 && tile < 40; });
  return rules;
}

static Dialect::Messages Say(const Room& room, int id, Json message) {
  if (id == 30) message["m_maxCircle"] = room.desk().rounds;
  if (id == 60) message["m_Paozi"] = ToList(room.hand->seats, [](const Seat&) { return 1; });
  return {{id, message}};
}

static bool Hears(Room& room, int id, Value message) {
  if (id != 85) return false;
  room.Say(86, {{"m_pos", room.me()}, {"m_gpsLocation", message["m_gpsLocation"].Text()}});
  return true;
}

const Dialect dialect{
    .edition = "Ningxia",
    .Deals = [](int game) { return game == kOneSuit; },
    .joined = {.game = kOneSuit, .seats = 2},
    .rounds = {{1, 4}},
    .Rules = Rules,
    .Wild = [](const Desk& desk, const Tiles&) { return desk.Has(kRedWild) ? Tiles{45} : Tiles(); },
    .Say = Say,
    .Hints = [](Json& turn, const std::vector<Hint>& hints) { SplitHints(turn, "m_outCard", hints); },
    .Returned = [](Room& room) { room.TellTrust(); },
    .Hears = Hears,
};

}  // namespace dealer::ningxia
