#pragma once
#include <map>

// Fujian's games and rules, by the numbers that its server gives them.
namespace fujian {
enum Fuzhou { kFuzhou = 0, kFuzhouForTwo = 1, kFuzhouForThree = 2 };
enum Quanzhou { kQuanzhou = 3, kQuanzhouForTwo = 4, kQuanzhouForThree = 5 };
enum Ningde { kNingde = 15, kNingdeForTwo = 16, kNingdeForThree = 17 };
enum Putian { kPutian = 18, kPutianForTwo = 19, kPutianForThree = 20 };
enum Dehua { kDehua = 57, kDehuaForTwo = 58, kDehuaForThree = 59 };
enum CardGame { kPaoDeKuai = 501 };  // by Hunan's rules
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
