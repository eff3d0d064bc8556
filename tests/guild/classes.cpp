#include "guild/classes.h"

#include "tests/classes.h"

static const Known classes{GuildClasses()};
