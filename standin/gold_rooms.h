#pragma once
#include "room.h"
#include "standin.h"

namespace standin {

enum GoldStyle { kBlood = 100, kHainan = 103, kWithWildTile = 106, kWithBonusTiles = 120 };
// all styles that the gold hall offers
inline const std::vector<int> kGoldStyles{kBlood, kHainan, kWithWildTile, kWithBonusTiles};
// Returns null if the game isn't one of these styles.
std::shared_ptr<Room> OpenGoldMahjong(GameServer& server, const RoomPlan& plan, const Desk& desk);

constexpr int kFirstSeat = 1;  // the first real player's seat; the next ones sit beside him
// Gold rooms also receive these messages, beside received::Turn and received::Claim. kGoldTiles and kGoldSuit are sent
// only in mahjong, before the first turn.
constexpr int kGoldBid = 116, kGoldTiles = 222, kGoldSuit = 225;

// Seats players in a new gold room or match room, and lets them return to it after a reconnect. `plugin`: id of the
// server program that runs the game.
void OpenGoldRoom(SimulatedServers& servers, const RoomPlan& plan, const std::vector<int>& gids, int plugin, Desk desk);

}  // namespace standin
