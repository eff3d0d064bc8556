#pragma once

// The forms of a game for two and three players have ids of their own.
namespace variants {

// In Fujian and Yunnan a form has the name of its game, with _ER or _SAN. Without such a form: the game itself.
int BaseByName(int game);
int FormByName(int game, const char* form);

int GuizhouFamily(int game);  // the game whose classes serve all forms
int GuizhouForm(int game, int playerNumId);
int GuizhouSeats(int game);  // 0: the rules decide

}  // namespace variants
