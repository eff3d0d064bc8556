#pragma once
#include "dialects.h"
#include "history/messages.h"

namespace dealer {

using Replay = SC_QUERY_CUSTOMREPLAYRESPONSE_REPALY;

enum Deed { Draws, Discards, Pungs, Chows, DarkKongs, OwnKongs, Kongs, ClaimedWins, DrawnWins };
using Codes = std::map<Deed, std::vector<int>>;  // a Bu has the last one; sample hands use all in turn
inline const Codes usual_codes{{Draws, {1}},    {Discards, {2}}, {Pungs, {5}},       {Chows, {10}},   {DarkKongs, {3}},
                               {OwnKongs, {4}}, {Kongs, {6}},    {ClaimedWins, {7}}, {DrawnWins, {8}}};
inline const Codes with_bu{{DarkKongs, {3, 13}}, {OwnKongs, {4, 11}}, {Kongs, {6, 12}}};

enum class FlowerText {
  Together,  // with the tile that is kept
  Apart,     // they were in no hand
  Replaced,  // each is drawn, and named with the next tile
  Next,      // each is drawn, and only the next tile is named
  Thrown     // each is drawn and named
};

// How a province's server writes a hand of mahjong down.
struct Script {
  std::string_view edition;
  Codes codes = {};  // unlike the usual ones
  char between_rules = ';';
  bool bets_at_end = false;                          // "x^1,0,2,4^x"
  int tail = 0;                                      // segments behind the operations; all but the last are empty
  int bets = 0, suits = 0, turned = 0, flowers = 0;  // the numbers that tell them
  int double_bets = 0;                               // the same where each seat has two
  const char* birds = "";                            // their number, and {0} for the tiles; "": they aren't told
  FlowerText flower_text = FlowerText::Together;
  bool whole_melds = false;  // all their tiles are told
  bool by_color = false;     // offers name choices in the colour's place; each choice is told by an own number
  Tile red = 0;              // the red dragon, where it is another one than at the table

  // ---- what only sample hands have: "seat,number,colour|number,…;" for each thing done ----

  int game = 0;
  std::vector<int> rules = {};
  std::string dealt = "";    // to the first seat, beside its tiles
  std::string begin = "";    // done before the first draw
  std::string between = "";  // one at a time, between draws
  std::string end = "";      // the wins, and what else ends it
};

// For sample hands in several provinces: done between draws, and how both seats win.
inline const std::string bonuses = "0,14,1|1;1,15,1|1;0,16,1|1;1,17,1|1;1,18,2|3,2|4;", wins = "0,7,1|3;1,8,1|4;";

DECLARE_PAGES(Script script)
const Script& ScriptOf(std::string_view edition);

std::string Joined(const std::vector<int>& numbers, char between);

// A hand before its first discard, and what each seat did from there on.
struct Recording {
  Hand hand;
  std::vector<int> bets = {}, more = {};  // by seat; none: nobody was asked
  std::vector<std::pair<int, Choice>> done = {};
  Tiles birds = {};  // turned up after a win
};

// As the edition's server writes it down: the text of the hand and its rules are added to what is known of the room.
Replay Write(std::string_view edition, const Recording& recording, const Desk& desk, Replay replay);

// A hand that simulated players played, and how it lay at its end. In the first one all is done that the edition has a
// number for; its tiles lie as they were dealt.
struct SampleHand {
  Replay replay;
  Hand hand;
};
SampleHand Sample(std::string_view edition, int players, int number);

}  // namespace dealer
