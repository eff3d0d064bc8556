#pragma once
#include "engine/classes.h"

// Also registers the tables of message handlers.
std::vector<NamedClass> MahjongClasses();
