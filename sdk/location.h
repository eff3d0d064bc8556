#pragma once
#include <string>

#include "engine/event.h"

// The player's place. The phone tells it as texts between commas, of which the second and third are the coordinates;
// many editions' rooms are told only these two.
class AMapInterface {
 public:
  static std::string GetLocationStr(bool useSimple);             // for rooms; the last known one, if there is none yet
  static std::string GetCurLocationStr() { return m_location; }  // as the phone told it; empty: it has found none
  static std::string ChangeLocation2Simple(const std::string& fullLocation);
  static void Located(const std::string& location);  // the phone has found it; empty: it could not

  static inline Event<> OnRefleshUI;  // the phone has answered

 private:
  static inline std::string m_location;
};

std::string OwnPlace();  // as this edition's rooms are told it
