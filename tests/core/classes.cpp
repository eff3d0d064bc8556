#include "core/classes.h"

#include "engine/layout.h"

static const bool added = (AddClasses(layout::Widgets()), AddClasses(CoreClasses()), true);
