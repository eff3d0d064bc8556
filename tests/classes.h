#pragma once
#include "engine/classes.h"
#include "guild/classes.h"

// A static one makes classes known to all tests of its program.
struct Known {
  Known(std::initializer_list<std::vector<NamedClass>> folders) {
    for (const std::vector<NamedClass>& folder : folders) AddClasses(folder);
  }
};
inline void KnowClubs() {  // which have buttons at tables, too
  static const Known classes{GuildClasses()};
}
