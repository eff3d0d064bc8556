#include "standin/steps.h"

namespace dealer::shanxi {

constexpr int kToTheEnd = 20;  // the game without honours, in which tiles are exchanged and a suit has to go

static void Begins(Room& room) {
  if (room.desk().Has(3)) AskForBets(room);
}

static void Dealt(Room& room) {
  if (room.desk().game == kToTheEnd) AskForTiles(room, room.desk().Has(250) || room.desk().Has(522) ? 4 : 3);
}

static void TellSuits(Room& room) {
  const auto suit = [](const Seat& seat) { return seat.missing; };
  if (std::ranges::any_of(room.hand->seats, suit) && !room.Asks(200))
    room.Say(164, {{"m_Quemen", ToList(room.hand->seats, suit)}});
}

static void Returned(Room& room) {
  TellReady(room);
  TellSuits(room);
}

static Dialect::Messages Say(const Room&, int id, Json message) {
  if (id == 202) {
    id = 164;
    Rename(message, "m_state", "m_Quemen");
  }
  return {{id, message}};
}

static bool Hears(Room& room, int id, Value message) {
  switch (id) {
    case 73: TakeBet(room, message["m_flag"].Int()); return true;
    case 196:
      TakeTiles(room, message["m_card"].List([](Value tile) { return tile[0].Int() * 10 + tile[1].Int(); }));
      return true;
    case 201: TakeSuit(room, message["m_flag"].Int()); return true;
    case 246: StartEarly(room, 23, 24, TellVoteInTheNorth, 52); return true;
    default: return false;
  }
}

const Dialect dialect{
    .edition = "Shanxi",
    .Deals = [](int game) { return game < 1000; },
    .club = "m_nTeamId",
    .trust = 326,
    .trusted = 327,
    .Rules = [](const Desk& desk) { return HandRules{.kinds = desk.game == kToTheEnd ? Suits() : Kinds()}; },
    .Wild =
        [](const Desk& desk, const Tiles&) {
          const bool wild = desk.game == 32 || (desk.Has(20) && desk.game != kToTheEnd);
          return wild ? Tiles{45} : Tiles();
        },
    .Say = Say,
    .Hints = [](Json& turn, const std::vector<Hint>& hints) { turn["m_data"] = ToData(hints); },
    .Begins = Begins,
    .Dealt = Dealt,
    .Moved = TellReady,
    .Returned = Returned,
    .Ends = DrawBirds,
    .Hears = Hears,
};

}  // namespace dealer::shanxi
