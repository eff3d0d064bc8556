#pragma once
#include "lookup.h"
#include "room_data.h"

void SendVoiceWithId(RoomData& room, std::string url);  // in Ningxia and Yunnan

// What players say to the server of nearly every room, and the voices it passes on: the table of the namespace that
// an edition's mahjong and poker share. `own` is what the edition says in its own way; it comes first.
// What it hears alike at both kinds of tables stands in `heard`.
RoomSpace SharedRoom(std::string_view space, std::vector<RoomSender> own, std::vector<RoomHandler> heard = {});

// The same, with the id of each message but a voice before the rest: Anhui, Hunan, Yunnan, Guizhou and Ningxia.
RoomSpace RoomWithIdsFirst(std::string_view space, std::vector<RoomSender> own, std::vector<RoomHandler> heard = {});

// With what the servers of Shanxi, Gansu and Neimeng have in common: places, scores, exchanged tiles, the missing suit,
// and a start that a player gives.
RoomSpace NorthernRoom(std::string_view space, std::vector<RoomSender> own, std::vector<RoomHandler> heard = {});
