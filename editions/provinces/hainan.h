#pragma once

// Hainan's games and rules, by the numbers that its server gives them.
namespace hainan {
enum Game { kHainanMahjong, kForThree = 2, kForTwo = 4, kWild, kWildForThree = 7, kWildForTwo, kTwoSuits, kOneSuit };
enum CardGame { kDouDiZhu = 1001, kDouDiZhuLaizi = 1003, kDaPaoZi, kPaoDeKuai, kPaoDeKuaiForTwo = 1007 };
enum Rule { kFreeGa = 111 };  // a stake may fall from hand to hand
enum CardRule { kKingAndJoker = 44, kKingAndTwo, kFourBegins = 48, kKingAndThree };
}  // namespace hainan
