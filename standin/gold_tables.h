#pragma once
#include "standin.h"
#include "table.h"

namespace dealer {

// A player sits down at a table on the plug-in connection, and finds it again after he was away. `plugin` says in which
// of its parts the table runs.
void SitForGold(StandIn& servers, const RoomPlan& plan, const GameServer::Player& player, int plugin, Desk desk);

}  // namespace dealer
