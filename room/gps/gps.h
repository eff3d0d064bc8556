#pragma once
#include "core/ui/panel.h"
#include "room/messages.h"
#include "room/module_room.h"

// Who sits close together, or at the same network, may be playing as one.

class GPSHandler : public BusinessModule {
 public:
  void Show(Arg) override;  // opens the window; the platform keeps the button for it hidden
};

class UIGPS : public UIWindows {
 public:
  std::vector<Ref<Node>> playerNodes;  // by display index
  std::vector<Ref<Image>> lines;       // between 0 and 1, 0 and 2, 0 and 3, 1 and 2, 1 and 3, 2 and 3
  Ref<Node> reflesh;
  SETTINGS(UIWindows, playerNodes, lines, reflesh)
  CLICKS(UIWindows, OnReflesh)

  void Awake() override;
  void Update() override;
  void OnReflesh();

 private:
  std::vector<std::string> shown_;  // each player's display index, id, name and location
  void InitHead(Node& node, const Player& player);
  void InitLine(Image& line, const Player& player1, const Player& player2);
};

struct MSG_S_2_C_GPS : Message {  // 186: where everybody is, by seat
  using Message::Message;
  std::vector<std::string> places = body["m_gps_location"].List(ToText);
};
void OnLocations(RoomData& room, const MSG_S_2_C_GPS& msg);
template <Key key>  // where they stand under another one: Run<OnLocations, Places<"m_locations">>
struct Places : MSG_S_2_C_GPS {
  Places(Value body) : MSG_S_2_C_GPS(body) { places = body[key.text].List(ToText); }
};
// From what else is told of a player, as JSON.
std::string PlaceIn(const std::string& extra, const std::string& otherwise = "");
void TellPlace(RoomData& room);              // in Shanxi, Gansu and Neimeng; and asks where the others are
void TellSameNetwork(const RoomData& room);  // only in the first hand, where three or more play, and not for gold
