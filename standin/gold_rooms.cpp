#include "gold_rooms.h"

namespace standin {

void OpenGoldRoom(SimulatedServers& servers, const RoomPlan& plan, const GameServer::Player& player, int plugin,
                  Desk desk) {
  desk.gold = true;
  desk.ended = [ended = desk.ended, &daily_actions = servers.daily_actions, gid = player.gid](int score) {
    if (score > 0) daily_actions.Add(gid, DailyActions::WonHand);
    ended(score);
  };
  std::shared_ptr<Room> room = OpenGoldMahjong(servers.plugin, plan, desk, player, kOwnSeat);
  if (!room) room = OpenPoker(servers.plugin, plan, desk, player, kOwnSeat);
  servers.plugin_games.games[player.gid] = {.plugin = plugin,
                                            .restore = [room] { room->Enter(); },
                                            .receive = [room](int id, Value message) { room->Receive(id, message); },
                                            .is_over = [room] { return room->over(); }};
  room->Enter();
}

}  // namespace standin
