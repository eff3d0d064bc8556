#include "gold_rooms.h"

namespace standin {

void OpenGoldRoom(SimulatedServers& servers, const RoomPlan& plan, const std::vector<int>& gids, int plugin,
                  Desk desk) {
  desk.app = servers.plugin.Find(gids[0])->app;
  desk.gold = true;
  desk.ended = [ended = desk.ended, &daily_actions = servers.daily_actions](int gid, int score) {
    if (score > 0) daily_actions.Add(gid, DailyActions::WonHand);
    ended(gid, score);
  };
  std::shared_ptr<Room> room = OpenGoldMahjong(servers.plugin, plan, desk);
  if (!room) room = OpenPoker(servers.plugin, plan, desk);
  int seat = kFirstSeat;
  for (const int gid : gids) {
    room->Join(*servers.plugin.Find(gid), seat++ % desk.seats);
    servers.plugin_games.games[gid] = {.plugin = plugin,
                                       .restore = [=] { room->Enter(gid); },
                                       .receive = [=](int id, Value message) { room->Receive(gid, id, message); },
                                       .is_over = [=] { return !room->Contains(gid); }};
  }
  for (const int gid : gids) room->Enter(gid);
}

}  // namespace standin
