#pragma once
#include "engine/node.h"
#include "room/additions.h"

// The table that stands below the screen UI while a room is open. Each kind of game has its own.
class RoomScene : public Component {
 public:
  Ref<Node> Node_decision, Node_Bg, Node_Player;
  SETTINGS(Component, Node_decision, Node_Bg, Node_Player)

  Additions roomComponents;

  void Awake() override;
  void OnDestroy() override;
  // On a tablet hands and seats keep to the edges of the screen. In units of the table: how much farther they are from
  // its middle than on a phone.
  float Higher() const;
  virtual void Clear() {}       // the last hand leaves the table
  virtual bool CanAct() const;  // the own player, now
};

// A layout that stands on the table while its room is shown: an addition to it, or a part of one.
class TablePart : public Object {
 public:
  TablePart(Node& parent, const char* path);
  ~TablePart() override;
  const Ref<Node> node;
};
