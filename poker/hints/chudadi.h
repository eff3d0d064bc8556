#pragma once
#include "poker/pk_data.h"

// ChuDaDi: the client itself finds what beats a play.
namespace poker::CHUDADI {

// All plays of the hand that the client offers against `last`; the button shows the final one first. `hand` and `last`
// come from the highest card down: nothing here sorts them. A room's rule says whether flushes are compared by colour
// before their numbers.
std::vector<Cards> HelpMe(const Cards& hand, const Cards& last, bool compareColorFirst);

}  // namespace poker::CHUDADI
