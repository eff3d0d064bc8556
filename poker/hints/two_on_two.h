#pragma once
#include "poker/pk_data.h"

// DouDiZhu for two and two, with two decks: the client itself finds what beats a play.
namespace poker::DOUDIZHU2V2 {

enum CardStyle2v2 : int {
  card_style_error = 0,
  card_style_single = 1,
  card_style_double = 2,
  card_style_three = 3,
  card_style_three_single = 4,
  card_style_three_double = 5,
  card_style_single_list = 10,
  card_style_single_list_end = 17,
  card_style_double_list = 30,
  card_style_double_list_end = 37,
  card_style_three_list_single = 50,
  card_style_three_list_double = 51,
  card_style_three_list = 52,
  card_style_bomb1 = 130,    // four of a number; from here on all are bombs
  card_style_rocket = 131,   // a joker of each kind
  card_style_rocket2 = 132,  // two small ones
  card_style_rocket3 = 133,  // two big ones
  card_style_bomb2 = 145,
  card_style_bomb3 = 160,
  card_style_rocket4 = 161,  // three jokers
  card_style_bomb4 = 175,
  card_style_bomb5 = 190,    // eight of a number
  card_style_rocket5 = 191,  // all jokers
};

// For plays that the server took: it doesn't check them, and takes a few for others, as the platform's hints do.
int calcCardPokertype(const Cards& cards);

// All plays of the hand that the client offers against a play of this style; the last one is shown first.
std::vector<Cards> helpMe(const Cards& hand, const Cards& played, int style);

}  // namespace poker::DOUDIZHU2V2
