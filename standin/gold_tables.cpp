#include "gold_tables.h"

namespace dealer {

void SitForGold(StandIn& servers, const RoomPlan& plan, const GameServer::Player& player, int plugin, Desk desk) {
  desk.gold = true;
  desk.ended = [ended = desk.ended, &deeds = servers.deeds, gid = player.gid](int score) {
    if (score > 0) deeds.Add(gid, Deeds::WonHand);
    ended(score);
  };
  std::shared_ptr<Table> table = OpenMahjongForGold(servers.plugin, plan, desk, player, kOwnSeat);
  if (!table) table = OpenPoker(servers.plugin, plan, desk, player, kOwnSeat);
  servers.gate.games[player.gid] = {.plugin = plugin,
                                    .back = [table] { table->Enter(); },
                                    .hears = [table](int id, Value message) { table->Hear(id, message); },
                                    .over = [table] { return table->over(); }};
  table->Enter();
}

}  // namespace dealer
