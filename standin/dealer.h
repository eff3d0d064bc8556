#pragma once
#include <map>
#include <optional>

#include "judge.h"

namespace dealer {

struct Seat {
  Tiles dealt;  // flowers included
  Tiles hand, discards, flowers;
  Choices melds;   // with one tile; chows with all, the claimed one in the middle; those with wild tiles with all
  Choices offers;  // what it may do now, beside discarding and passing
  bool declares = false, ting = false;  // from its next discard on it stays as it is; only the drawn tile may go
  int missing = 0;                      // the suit that it gave up: it can't win with any of it
  Tiles won;                            // on these tiles; on several where the winner plays on
  std::optional<Choice> answer;         // to the offers, until all have answered
};

struct Move {
  int seat;
  Choice choice;
  Tile tile;           // that it is about; a turn: the one that is drawn with it, if any
  int from;            // whose discard it takes; otherwise its own seat
  Tiles flowers = {};  // a turn: drawn before that tile, and laid down
};

struct Exchange {  // of flowers, and what was drawn for them
  int seat;
  Tiles flowers, drawn;
};

enum class AfterWin { Ends, GoesOnWithout, GoesOnWith };  // the winner, whose hand stays as it is then

// How a game is played, by a province's page, which asks for the game and for what was chosen for the room.
struct GameRules {
  // ---- the tiles ----
  Tiles kinds = Kinds();  // four of each lie in the wall
  Tiles flowers = {};     // listed as often as they lie there; they are laid down and replaced
  Tiles jokers = {};      // one of each, only in hands in which they are wild
  int dealt = 13;         // to each seat
  Tiles wild = {};
  int turned = 0;  // tiles from the end of the wall, which say what is wild
  Tiles (*WildAfter)(const Tiles& turned) = [](const Tiles& turned) { return turned; };

  // ---- before the first turn ----
  bool bets = false;
  int exchanged = 0;         // tiles that each seat hands to the next one; all give up a suit then
  bool mixes_suits = false;  // among these
  bool gives_up_suit = false;

  // ---- what may be done ----
  bool chows = true, ting = false, wild_melds = false;
  bool only_drawn = false;  // nobody wins on a discard
  Tiles eyes = {};          // of which a plain hand's pair has to be; none: any
  int wild_wins = 0;        // so many wild tiles win, whatever else is there; 0: none do
  AfterWin after_win = AfterWin::Ends;
  std::vector<Think> last_claims = {};  // only for a hand that they make ready, and that stays as it is then
  int turned_by_kong = 0;               // tiles, if the hand is ready, which stays as it is then; others may claim them
  bool asks_for_last = false;           // the last tile of the wall goes to who wants it

  // ---- what it brings ----
  bool kongs_count = true;
  int birds = 0;                      // the wall's last tiles are turned up after a win; each counts to a seat,
  int (*BirdCounts)(Tile) = nullptr;  // or only the first one, and so much
  bool streaks = false;               // the banker's hands in a row count
  Tile prized = 0;                    // whoever wins is paid for those that he has discarded
  bool last_pays_all = false;         // whoever feeds a win with the wall's last tile pays for everybody

  // ---- the room ----
  int pot = 0;                // what everybody begins with: the room ends when one has lost it; 0: after its hands
  bool counts_banks = false;  // it ends when the bank has gone round four times
};

// One hand, from the deal to its end. It knows who may do what, and judges; time and messages are not its business.
class Hand {
 public:
  Hand(int players, int banker, Tiles wall, const GameRules& rules = {});  // the seats' tiles, then what they draw

  bool MayAct(int seat) const;
  void Do(int seat, const Choice&);  // throws what isn't legal
  // What a simple player would do. He takes the first of these that is offered.
  Choice Simple(int seat, const std::vector<Think>& takes = {Win, DarkKong, Kong, DarkBu, Bu, Pung, Ting}) const;
  void GiveUp(int seat, int suit);

  using Ready = std::map<Tile, Tiles>;  // which discards keep a hand ready, and what it waits for then
  Ready FindReady(int seat) const { return FindReady(seats[seat], seats[seat].hand); }
  Tiles Waits(int seat) const;            // what it wins on, without the tile that it has just drawn
  int Unseen(int seat, Tile tile) const;  // how many it can still hope for
  Tiles LastOfWall(int count) const;      // from its end, without flowers and jokers
  const Move* FirstWin() const;           // none: nobody has won
  std::vector<int> NamesOf(const Move& win) const;

  int banker;
  Tiles wild, wall;
  Tiles turned;  // up, which told what is wild
  std::vector<Seat> seats;
  std::vector<Exchange> exchanges;  // before the first turn
  int turn = 0;
  Tile drawn = 0;     // with this turn
  Tiles claimable;    // by others: the last discard, or all that a kong turned up
  bool last = false;  // only one tile is left, and who has the turn may take or leave it
  bool over = false;
  std::vector<Move> moves;  // all but passes

 private:
  GameRules rules_;
  int refused_ = 0;           // by how many seats: the last tile
  Tiles won_on_;              // each once, though several may have won on it
  Tile Draw(Tiles& flowers);  // 0: the wall is out
  void ReplaceFlowers(int seat);
  void Begin(int seat);           // a turn
  void BeginWithClaim(int seat);  // in place of a tile from the wall
  bool MayWin(const Seat& who, const Tiles& tiles) const;
  Tiles Waits(const Seat& who, Tiles tiles) const;
  Ready FindReady(const Seat& who, const Tiles& tiles) const;
  bool MakesReady(const Seat& who, const Choice& claim, Tile tile) const;
  void OfferKong(const Seat& who, const Choice& kong, int own, Choices& offers) const;
  Choices OwnOffers(int seat) const;
  Choices Claims(int seat) const;
  Choices Claims(int seat, Tile tile) const;
  Choices WildMelds(const Seat& who, Tile tile) const;
  void DrawNext(int seat);
  void TakeLast(int seat, bool takes);
  void FollowKong(int seat, const Choice& kong);
  void Throw(int seat, Tile tile);
  void LetClaim(const Tiles& tiles);  // they lie among the discards of whose turn it is
  void Settle();                      // once everybody has answered
  void EndOrGoOn(const std::vector<int>& winners, Tile tile);
  int After(int seat) const;  // who still plays
};

// A wall that begins with these tiles, without those that the game doesn't have.
Tiles Shuffled(const Tiles& top, unsigned seed, const GameRules& rules = {});

}  // namespace dealer
