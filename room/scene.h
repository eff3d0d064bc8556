#pragma once
#include "hud/seats.h"

// The table that stands below the screen UI while a room is open. Each kind of game has its own.
class RoomScene : public Component {
 public:
  Ref<Node> Node_mahjong, Node_decision, Node_Bg, Node_Player;
  Ref<::UIRoomPlayers> UIRoomPlayers;
  SETTINGS(Component, Node_mahjong, Node_decision, Node_Bg, Node_Player, UIRoomPlayers)

  Additions roomComponents;

  void Awake() override;
  void OnDestroy() override;
  // On a tablet hands and seats keep to the edges of the screen. In units of the table: how much farther they are from
  // its middle than on a phone.
  float Higher() const;
  virtual void Clear() {}                                             // the last hand leaves the table
  virtual bool CanAct() const { return Node_decision->Count() > 0; }  // the own player, now
};
