#include "standin/steps.h"

namespace dealer::shanxi {

constexpr int kToTheEnd = 20;  // the game that is dealt without honours

static void Begins(Room& room) {
  if (room.desk().Has(3)) AskForBets(room);
}

static bool Hears(Room& room, int id, Value message) {
  switch (id) {
    case 73: TakeBet(room, message["m_flag"].Int()); return true;
    case 246: StartEarly(room, 23, 24, TellVoteInTheNorth); return true;
    default: return false;
  }
}

const Dialect dialect{
    .edition = "Shanxi",
    .Deals = [](int game) { return game < 1000 && game != kToTheEnd; },
    .club = "m_nTeamId",
    .trust = 326,
    .trusted = 327,
    .Wild = [](const Desk& desk, const Tiles&) { return desk.Has(20) || desk.game == 32 ? Tiles{45} : Tiles(); },
    .Hints = [](Json& turn, const std::vector<Hint>& hints) { turn["m_data"] = ToData(hints); },
    .Begins = Begins,
    .Moved = TellReady,
    .Returned = TellReady,
    .Ends = DrawBirds,
    .Hears = Hears,
};

}  // namespace dealer::shanxi
