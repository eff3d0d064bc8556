#pragma once
#include "flow.h"

namespace mahjong {

// A hand as it stands, for whoever comes in the middle of it.
struct GC_SYNC_ROOM_STATE : Message {  // 35
  using Message::Message;
  struct Seat {
    Tiles discards, chows, pungs, kongs, concealed;  // three tiles for each chow, one for the other melds
  };

  Status status = static_cast<Status>(body["m_state"].Int());  // of the room
  int turn = body["m_pos"].Int(), left = body["m_dCount"].Int(), banker = body["m_zhuang"].Int();
  std::optional<bool> trusts = body["m_myTuoGuan"].Maybe(ToTrust);
  Seats counts = ToCounts(body["m_CardCount"]);
  Tiles hand = ToTiles(body["m_myCard"]);
  std::array<Seat, 4> seats{At(0), At(1), At(2), At(3)};
  bool shows_kongs = true;  // what others have in their concealed ones

 protected:
  Tiles Of(const char* key, int seat) const { return ToTiles(OfSeat(key, seat)); }

 private:
  Seat At(int seat) const {
    return {Of("m_oCard", seat), Of("m_eCard", seat), Of("m_pCard", seat), Of("m_mCard", seat), Of("m_aCard", seat)};
  }
};
void OnSync(MJRoomData& room, const GC_SYNC_ROOM_STATE& table);

// Where a room that waits has nothing to tell, and any other status means that a hand is played. False: it waits.
bool OnSyncInPlay(MJRoomData& room, const GC_SYNC_ROOM_STATE& table);

}  // namespace mahjong
