#pragma once
#include "room/lookup.h"

// The tables of handlers for all card games. A new table has to be added here, or its handlers are never called. If a
// table in this list isn't defined, linking fails. What a province's poker rooms share with its mahjong rooms is in
// mahjong/provinces/.
// clang-format off
#define CARD_TABLES(DO)                       \
  DO(anhui, handler_table)                    \
  DO(fujian, handler_table)                   \
  DO(gansu, handler_table)                    \
  DO(gold, handler_table) /* all provinces */ \
  DO(guangdong, handler_table)                \
  DO(guangdong, chudadi_handler_table)        \
  DO(guangdong, shengsidu_handler_table)      \
  DO(guangdong, doudizhu2v2_handler_table)    \
  DO(guizhou, handler_table)                  \
  DO(hainan, handler_table)                   \
  DO(hainan, laizi_handler_table)             \
  DO(hainan, dapaozi_handler_table)           \
  DO(hainan, paodekuai_handler_table)         \
  DO(hainan, paodekuai_for_two_handler_table) \
  DO(hunan, handler_table)                    \
  DO(ningxia, handler_table)                  \
  DO(shanxi, handler_table)                   \
  DO(shanxi, wakeng_handler_table)            \
  DO(shanxi, wakeng_for_four_handler_table)

namespace poker {

extern const HandlerTable common;  // handlers that all provinces share
#define DECLARE_CARD_TABLE(edition, table) namespace edition { extern const HandlerTable table; }
CARD_TABLES(DECLARE_CARD_TABLE)

}  // namespace poker
// clang-format on
