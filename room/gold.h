#pragma once
#include "lookup.h"

extern const RoomSpace gold_tables;  // what gold-coin tables of tiles and cards have alike
