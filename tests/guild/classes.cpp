#include "tests/classes.h"

[[maybe_unused]] static const bool knows_clubs = [] {
  KnowClubs();
  return true;
}();
