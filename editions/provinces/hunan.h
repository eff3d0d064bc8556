#pragma once

// PaoDeKuai in Hunan and Fujian, by the numbers that their servers give its games and rules.
namespace hunan {

enum CardGame { kPaoDeKuai = 91, kFifteenEach };

enum CardRule {
  kThreeAtCards = 2001,
  kTwoAtCards,
  kMayPass = 2022,  // nobody has to play what he could
  kFifteen = 2051,  // cards for each
  kLowPiao = 3002,
  kPiao,
  kHighPiao,
  kReadyByHand = 3009
};

}  // namespace hunan
