#pragma once
#include "standin.h"
#include "table.h"

namespace dealer {

enum GoldStyle { kBlood = 100, kHainan = 103, kGhost = 106, kStab = 120 };
inline const std::vector<int> kGoldStyles{kBlood, kHainan, kGhost, kStab};  // all that the hall offers
std::shared_ptr<Table> OpenMahjongForGold(GameServer& server, const RoomPlan& plan, const Desk& desk,
                                          const GameServer::Player& player, int seat);  // none: it isn't one of them

constexpr int kOwnSeat = 1;
// Heard at these tables beside hears::Turn and hears::Claim: the last two at mahjong, before the first turn.
constexpr int kGoldBid = 116, kGoldTiles = 222, kGoldSuit = 225;

// A player sits down at a table on the plug-in connection, and finds it again after he was away. `plugin` says in which
// of its parts the table runs.
void SitForGold(StandIn& servers, const RoomPlan& plan, const GameServer::Player& player, int plugin, Desk desk);

}  // namespace dealer
