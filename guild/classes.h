#pragma once
#include <vector>

#include "engine/classes.h"

std::vector<NamedClass> GuildClasses();
