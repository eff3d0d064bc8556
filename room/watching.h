#pragma once
#include "core/module.h"
#include "net/message.h"

struct GC_WATCHING_EXIT;
struct GC_WATCH_DESK_RESPONSE;

// Asks to watch a table without a seat, and to leave it again.
class RoomWatchingCtl : public ServiceModule<RoomWatchingCtl> {
 public:
  RoomWatchingCtl();
  void SendWatchDeskRequest(int deskId, int entry);  // 50: from the club's hall; 54: after a friend
  void SendWatchStopRequest(int deskId);

 private:
  void onRcvWatchRequest(const GC_WATCH_DESK_RESPONSE& reply);
  void onRcvWatchingExit(const GC_WATCHING_EXIT& msg);
};

struct GC_WATCH_DESK_RESPONSE : MsgBase {  // 3063
  int err_code = 0, room_node_id = 0, room_server_id = 0;
  std::string room_server_name;
  FIELDS(GC_WATCH_DESK_RESPONSE, err_code, room_node_id, room_server_id, room_server_name)
};
struct GC_WATCHING_EXIT : MsgBase {  // 3071; `server_id` is that of the room's server
  int err_code = 0;
  int game_desk = 0;  // 1: the player still has a seat at another table
  std::string server_name;
  int node_id = 0;
  FIELDS(GC_WATCHING_EXIT, err_code, game_desk, server_name, node_id)
};
