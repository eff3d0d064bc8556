#pragma once

// Shanxi's games and rules, by the numbers that its server gives them. Gansu's WaKeng has the same rules.
namespace shanxi {
enum Game {
  kShanxiMahjong = 5,
  kHuashui,
  kBaoji,
  kYulin = 10,
  kHuashuiForThree = 16,
  kXuezhan = 20,  // a suit has to go, and the hand goes on after a win
  kJingbian = 29,
  kZhuanzhuan = 32,
  kErhunzi,
  kWakeng = 1000,
  kSandai,
  kWakengForFour,
  kZhuaer,
  kDouDiZhu,
  kSandaiForTwo,
  kZhuaerForTwo,
  kSandaiUnshuffled,
  kZhuaerUnshuffled,
  kShiwuzhang,
  kPaoDeKuaiForTwo
};

inline bool HasBets(int game) { return game != kYulin && game != kXuezhan && game != kZhuanzhuan; }

enum MahjongRule { kWithPaoZi = 3, kRedWild = 20 };
enum Rule {
  kThreeBombs = 3,  // multiply the hand
  kHuashuiRule = 4,
  kHeiWa = 10,  // whoever digs pays the highest price at once
  kByPoints,
  kAllBombs = 20,
  kTwoPlayers = 23,
  kThreePlayers,
  kFortyEight = 48,  // cards
  kFiftyOne = 51,
  kFourPlayers,
  kMustPlay = 54,
  kJingbianRule = 88,
  kChecked,  // the players' networks and places
  kOneNetworkKeptOut = 99,
  kFourteen = 1000  // cards for each
};
}  // namespace shanxi
