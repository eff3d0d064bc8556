#pragma once

// Ningxia's games and rules, by the numbers that its server gives them.
namespace ningxia {
enum Game { kHuashui = 6, kOneSuit = 19, kDouDiZhu = 1001, kZhuaer = 1003 };
enum Rule { kRedWildInOneSuit = 11, kRedWild = 20 };
enum CardRule { kCalls = 10 };  // nobody bids points
}  // namespace ningxia
