#pragma once

// Neimeng's games and rules, by the numbers that its server gives them.
namespace neimeng {
enum Game { kTuidaohu = 205, kEshi, kBaotou = 209, kTuidaohuTwo = 216, kKuaihu = 220 };
enum Rule { kYikouxiang = 4, kDunLaPao, kChowsCount = 16, kPungsCount, kTwoPlayers = 65, kThreePlayers, kRedWild = 94 };
}  // namespace neimeng
