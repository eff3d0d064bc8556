#pragma once
#include "core/module.h"

// Which features exist when the login page is first shown, and the ways into those that others open by name.
class GameDirector : public ServiceModule<GameDirector> {
 public:
  void ShowLogin();
  void ShowCreateRoom();
  void ShowProjectSelector();
  void ShowSplash() { ShowProjectSelector(); }
};
