#pragma once
#include "core/ui/panel.h"

namespace mahjong {

// What the table asks its player. A window that he has open stays above it.
class TableQuestion : public UIWindows {
 public:
  void OnOpen(Arg arg) override {
    UIWindows::OnOpen(arg);
    SetZOrder(Order::TING, UI_LAYER::UI);
  }
};

}  // namespace mahjong
