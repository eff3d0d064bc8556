#pragma once
#include "engine/event.h"
#include "engine/graphic.h"

void ReqJoinOrLeaveCount(int guild);  // asks how many applications wait there, and tells the dots

// Shows that number. It hides while there are none, and until it has been told.
class UIGuildRedDot : public Component {
 public:
  static inline ModuleEvent<int> EventRefreshRedDot;

  Ref<Node> dot;
  Ref<Text> redCount;
  SETTINGS(Component, dot, redCount)

  void Awake() override;
  void showCount(int count);
};
