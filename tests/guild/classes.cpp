#include "guild/classes.h"

static const bool added = (AddClasses(GuildClasses()), true);
