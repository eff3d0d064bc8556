#pragma once
#include <map>

// Fujian's games and rules, by the numbers that its server gives them.
namespace fujian {
enum Game {
  kFuzhou = 0,
  kQuanzhou = 3,
  kQuanzhouForTwo = 4,
  kNingde = 15,
  kNingdeForThree = 17,
  kPutian = 18,
  kPutianForThree = 20,
  kDehua = 57,
  kPaoDeKuai = 501,  // by Hunan's rules
};
enum Rule { kTwoPlayers = 20, kThreePlayers = 21, kTwoGolds = 77, kOwnRoom = 90, kPaidByEach = 91, kClubRoom = 92 };
// Seconds that a turn may take, by rule. A room has two for each limit; only 110 to 112 outlast an early start.
inline const std::map<int, int> kLimits{{110, 120}, {111, 60}, {112, 30}, {300030, 30}, {300060, 60}, {300120, 120}};
enum CardRule { kSpadeThreeLeads = 2031, kSpadeThreeLeadsAlways = 2032 };  // in the first hand; in each
enum WinRule { kDrawnWinsInNingde = 1, kDrawnWins = 3, kThreeGolds = 8 };

inline bool IsNingde(int game) { return game >= kNingde && game <= kNingdeForThree; }
inline bool PlaysHonours(int game) {  // elsewhere they are flowers, also in other forms of these games
  return game == kQuanzhou || game == kQuanzhouForTwo || game == kPutianForThree || IsNingde(game);
}
}  // namespace fujian
