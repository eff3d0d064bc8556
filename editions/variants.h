#pragma once

// The forms of a game for two and three players have ids of their own. In Fujian and Yunnan a form has the name of its
// game, with _ER or _SAN.
namespace variants {

int BaseByName(int game);                   // the game itself, if it is no form
int FormByRule(int game, int playerNumId);  // by the rule that sets two or three players; the game, if it has none

}  // namespace variants
