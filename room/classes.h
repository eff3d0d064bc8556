#pragma once
#include "engine/classes.h"

std::vector<NamedClass> RoomClasses();  // also registers the tables of message handlers
