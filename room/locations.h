#pragma once
#include "messages.h"
#include "room_data.h"

struct MSG_S_2_C_GPS : Message {  // 186: where everybody is, by seat
  std::vector<std::string> places = body["m_gps_location"].List(ToText);
};
inline void OnLocations(RoomData& room, const MSG_S_2_C_GPS& msg) {
  for (size_t seat = 0; seat < msg.places.size(); ++seat)
    if (const auto player = room.GetPlayer(seat); player && !msg.places[seat].empty())
      player->Location = msg.places[seat];
}
