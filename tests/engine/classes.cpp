#include "engine/layout.h"

static const bool added = (AddClasses(layout::Widgets()), true);
