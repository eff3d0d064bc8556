#pragma once
#include <string>

#include "engine/event.h"

// The player's place. The phone tells it as texts between commas, of which the second and third are the coordinates;
// many editions' rooms are told only these two.
class AMapInterface {
 public:
  static std::string GetLocationStr(bool useSimple);             // for rooms; none: the last known one is taken up
  static std::string GetCurLocationStr() { return m_location; }  // whole; empty: there is none
  static std::string ChangeLocation2Simple(const std::string& fullLocation);
  static void Located(const std::string& location);  // a phone has found it; empty: it could not. A desktop never looks

  static inline Event<> OnRefleshUI;  // the phone has answered

 private:
  static inline std::string m_location;
};

std::string OwnPlace();  // as this edition's rooms are told it
