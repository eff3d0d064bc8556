#include "gold_tables.h"

namespace dealer {

void SitForGold(StandIn& servers, const RoomPlan& plan, const GameServer::Player& player, int plugin, Desk desk) {
  desk.gold = true;
  std::shared_ptr<Table> table = OpenMahjongForGold(servers.plugin, plan, desk, player, kOwnSeat);
  if (!table) table = OpenPoker(servers.plugin, plan, desk, player, kOwnSeat);
  servers.gate.games[player.gid] = {.plugin = plugin,
                                    .back = [table] { table->Enter(); },
                                    .hears = [table](int id, Value message) { table->Hear(id, message); },
                                    .over = [table] { return table->over(); }};
  table->Enter();
}

}  // namespace dealer
