#pragma once
#include "engine/classes.h"

std::vector<NamedClass> RegisterMahjongHandlersAndGetClasses();
