#pragma once
#include "engine/event.h"

// How a wish to leave the room ended. True: the hall is shown, and the room's data is gone. False: the server or the
// others refused.
inline ModuleEvent<bool> room_left;
