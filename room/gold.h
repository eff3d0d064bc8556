#pragma once
#include "lookup.h"

extern const HandlerTable gold_tables;  // what gold rooms of mahjong and poker have in common
