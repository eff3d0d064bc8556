#include "sync.h"

#include "room/auto/auto.h"
#include "room/room_ui_event.h"

namespace mahjong {

static void Lay(MJPlayer& player, const GC_SYNC_ROOM_STATE::Seat& seat, bool shows_kongs) {
  for (const Tile tile : seat.discards)
    if (tile) player.OutMjTiles.push_back({tile});
  for (size_t i = 0; i < seat.chows.size(); i += 3)
    player.GroupMjTiles.push_back(
        {MJTile::T_EAT, {seat.chows.begin() + i, seat.chows.begin() + std::min(i + 3, seat.chows.size())}});
  for (const Tile tile : seat.pungs) player.GroupMjTiles.push_back({MJTile::T_PUNG, Tiles(3, tile)});
  for (const Tile tile : seat.kongs) player.GroupMjTiles.push_back({MJTile::T_BRIGHTBAR, Tiles(4, tile)});
  for (const Tile tile : seat.concealed)
    player.GroupMjTiles.push_back({MJTile::T_DARKBAR, Tiles(4, tile), shows_kongs || player.IsMainPlayer});
}

void OnSync(MJRoomData& room, const GC_SYNC_ROOM_STATE& table, bool shows_kongs) {
  if (!table.plays) return;
  ClearTable();
  room.RoomStatus = Status::PLAY;
  RoomUIEvent::OnRoomStateChanged.Invoke(Status::PLAY);
  RoomUIEvent::UpdateTurnSeatIdx.Invoke(table.turn);
  RoomUIEvent::OnLeftCountChanged.Invoke(table.left);
  RoomUIEvent::OnGameStartHandlerData.Invoke();
  if (table.trusts) SetAuto(room, true);
  for (const auto& each : room.m_players) {
    auto& player = dynamic_cast<MJPlayer&>(*each);
    const int hidden = player.IsMainPlayer ? 0 : table.counts[player.SeatIdx];
    for (const Tile tile : player.IsMainPlayer ? table.hand : Tiles(hidden)) player.AddHoldMJTile(tile);
    if (player.IsMainPlayer) player.SortHoldMjTile(room);
    Lay(player, table.seats[player.SeatIdx], shows_kongs);
    player.isBanker = table.banker;
    RoomUIEvent::UpdatePlayerZhuang.Invoke(player.DisplayIdx, player.IsBanker());
  }
}

}  // namespace mahjong
