#pragma once
#include "core/module.h"

// Which features exist when the login page is first shown, and the ways into those that others open by name.
class GameDirector : public ServiceModule<GameDirector> {
 public:
  // The edition that the player chose on the map; none: "".
  static std::string StoredEdition();
  static void StoreEdition(const std::string& name);
  static void EnterEdition(const std::string& name, bool canChange);  // and on to the login

  void ShowLogin();
  void ShowCreateRoom();
  void ShowProjectSelector();
};
