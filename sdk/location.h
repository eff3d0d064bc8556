#pragma once
#include <string>

#include "engine/event.h"

// The player's place, as rooms are told it: texts between commas, of which the second and third are the coordinates.
class AMapInterface {
 public:
  static std::string GetLocationStr(bool useSimple);
  static std::string GetCurLocationStr() { return m_location; }
  static std::string ChangeLocation2Simple(const std::string& fullLocation);
  static void Located(const std::string& location);  // the phone has found it; empty: it could not

  static inline Event<> OnRefleshUI;  // there is a new place

 private:
  static inline std::string m_location;
};

std::string OwnPlace();  // as this edition's rooms are told it
