#pragma once
#include "core/release_manager.h"
#include "net/socket_mgr.h"
#include "room_data.h"

class ModuleRoom;
struct RoomTrainResponse;
struct SC_CARD_PLAYENTERDESKNOTIFY;

struct RoomHandler {
  const char* name;
  int id;
  void (*run)(ModuleRoom&, Value body);
};
struct RoomSender {
  const char* key;
  void (*send)(ModuleRoom&, const Arg& value);
};

// A kind of room: the mahjong or the poker of one edition. Its page of functions ends with this table, which start-up
// hands to AddRooms. The names are those of its classes.
struct RoomKind {
  std::string_view edition;
  ROOM_TYPE type;
  std::vector<RoomHandler> entries;   // heard everywhere: what leads into a room, and what tells of its end
  std::vector<RoomHandler> handlers;  // heard at the table
  std::vector<RoomSender> senders;
};
void AddRooms(const std::vector<const RoomKind*>& kinds);

// Run<OnDeal> reads the message that OnDeal takes, and calls it with the room as it wants it.
template <class Room, class Message>
void RunHandler(void (*handler)(Room&, Message), ModuleRoom& module, Value body);
template <auto handler>
void Run(ModuleRoom& module, Value body) {
  RunHandler(handler, module, body);
}

// The room that the player sits in: how it is entered, left and spoken to.
class ModuleRoom : public BusinessModule, public IReleaseAll {
 public:
  static Ref<ModuleRoom> Now();  // none before start-up

  std::shared_ptr<::RoomData> RoomData;  // none outside of rooms
  std::unique_ptr<Object> hand;          // owns what waits for the end of this hand; goes with it

  void Create(Arg args) override;
  void Show(Arg) override {}
  void ReloadData() override;
  void ReleaseWhenChangeProj() override;
  void ReleaseWhenLogout() override { ExitRoom(false); }
  void ReloadDataWhenLogin() override {}

  void EnterRoom();
  void Clear(bool isClearPlayers);                // between hands; true: who sits there stays
  void EnterResult(Arg report, float delayTime);  // the hand is over
  void ExitRoom(bool IsRoomCreater);
  void ExitRoom1();     // also when there is no room any more
  void ExitRoomOnly();  // to somewhere else than the hall

  void SendMessage(const std::string& key,
                   const Arg& value = {});  // what the kind of room has no sender for is not sent
  void DismissRoom() { SendMessage("SendDismissRoom", RoomData->MainSeatIdx); }
  void QuitRoom() { SendMessage("SendQuitRoom", RoomData->MainSeatIdx); }
  void ChangeDeskBg();
  OPERATIONS(ModuleRoom, ExitRoom, DismissRoom, ChangeDeskBg)

 private:
  void HandlerRoomMsg(const RoomTrainResponse& msg);
  void OnMsg3033(const SC_CARD_PLAYENTERDESKNOTIFY& msg);
  void Listen(const std::vector<RoomHandler>& handlers, const Object& owner);
  void Leave();
  std::unique_ptr<Object> entries_;  // owns the listeners of this edition
};

template <class Room, class Message>
void RunHandler(void (*handler)(Room&, Message), ModuleRoom& module, Value body) {
  const std::remove_cvref_t<Message> message{body};
  if constexpr (std::is_same_v<Room, ModuleRoom>)
    handler(module, message);
  else if (const auto room = module.RoomData)  // stays until the handler has ended, even if it leaves the room
    handler(dynamic_cast<Room&>(*room), message);
}
