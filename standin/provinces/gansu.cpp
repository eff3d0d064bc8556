#include "standin/steps.h"

namespace dealer::gansu {

static void Begins(Room& room) {
  if (room.desk().Has(21)) AskForBets(room);
}

static bool Hears(Room& room, int id, Value message) {
  if (id != 73) return false;
  TakeBet(room, message["m_flag"].Int());
  return true;
}

const Dialect dialect{
    .edition = "Gansu",
    .Deals = [](int game) { return game == 5; },
    .on = 1,
    .Wild = [](const Desk& desk, const Tiles&) { return desk.Has(20) ? Tiles{45} : Tiles(); },
    .Hints = [](Json& turn, const std::vector<Hint>& hints) { SplitHints(turn, "m_outCards", hints); },
    .Winner =
        [](Json& report, const Won& win) {
          report[Numbered("m_hucards", win.seat)] = ToPairs({win.tile});
          report[Numbered("m_hu", win.seat + 1)] = Json::array({win.names});
        },
    .Begins = Begins,
    .Moved = TellReady,
    .Returned = TellReady,
    .Ends = DrawBirds,
    .Hears = Hears,
};

}  // namespace dealer::gansu
