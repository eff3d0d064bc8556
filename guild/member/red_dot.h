#pragma once
#include "engine/event.h"
#include "engine/graphic.h"

void ReqJoinOrLeaveCount(int guild);  // how many applications wait there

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
