#include "tests/classes.h"

#include "engine/layout.h"

static const Known widgets{layout::WidgetClasses()};
