#pragma once
#include <string>

#include "engine/event.h"

// What happens to the whole app. Listeners go with their owner.
struct GlobalEvent {
  static inline ModuleEvent<bool> onApplicationPause;  // true: to the background
  static inline ModuleEvent<bool> onApplicationFocus;
  static inline ModuleEvent<> onUserCenterLoginSuccess;
  static inline ModuleEvent<> velaOnReLoginSuccess;  // the main connection is back
  static inline ModuleEvent<> velaOnDisConnect;      // it lost the server and begins to look for it
  static inline ModuleEvent<bool> tokenExpired;      // true: a new login is needed
  static inline ModuleEvent<std::string> onLogout;   // the module to show next; none: the login
  static inline GameEvent<> onUIMainStart;
  static inline GameEvent<int, int> OnEnterRoom;  // desk, game type
  static inline GameEvent<int> OnExitRoom;        // desk
  static inline GameEvent<> RefreshAts;           // ask for the player's gold, diamonds and cards
  static inline GameEvent<> RefreshShown;         // the same, and for the clubs if he sees them
  static inline GameEvent<> OnAtsRefreshed;       // they have come
  static inline GameEvent<> RefreshCreateRoom;    // his own room has opened or gone
};

// The same of the second connection, to the server of gold-coin rooms and matches.
struct XGlobalEvent {
  static inline ModuleEvent<> pluginOnReLoginSuccess, pluginOnDisConnect;
  static inline ModuleEvent<bool> onApplicationPause;
};
