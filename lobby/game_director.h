#pragma once
#include <string>

struct GameDirector {
  // The edition that the player chose on the map; none: "".
  static std::string StoredEdition();
  static void StoreEdition(const std::string& name);
  static void EnterEdition(const std::string& name);  // and on to the login
};
