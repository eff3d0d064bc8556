#include "build.h"

namespace mahjong {

static void End(MJRoomData& room, const GC_ROUND_REPORT& message, const char* wins, bool RoundReportPlayer::*bet,
                bool bets) {
  RoundReportData report = BuildReport(room, message, wins);
  for (RoundReportPlayer& row : report.Players) row.*bet = bets;
  EndHand(room, message, report);
}

static bool BetsPaoZi(const MJRoomData& room) {
  static const std::map<int, int> by_rule{{7, 3}, {13, 26}, {14, 26}};
  static const std::set<int> never{8, 10, 12, 20, 22, 29, 30, 32, 34};
  const auto rule = by_rule.find(room.GameType);
  return rule == by_rule.end() ? !never.contains(room.GameType) : std::ranges::count(room.PlayType, rule->second) > 0;
}
void shanxi::OnRoundReport(MJRoomData& room, const GC_ROUND_REPORT& message) {
  End(room, message, "Shanxi", &RoundReportPlayer::IsPaoZi, BetsPaoZi(room));
}
void shanxi::OnXuezhanReport(MJRoomData& room, const GC_ROUND_REPORT& message) {
  End(room, message, nullptr, &RoundReportPlayer::IsPaoZi, BetsPaoZi(room));
}

void gansu::OnRoundReport(MJRoomData& room, const GC_ROUND_REPORT& message) {
  End(room, message, "Gansu", &RoundReportPlayer::IsYuZi, room.GameType == 5);
}
void gansu::OnXuezhanReport(MJRoomData& room, const GC_ROUND_REPORT& message) {
  End(room, message, nullptr, &RoundReportPlayer::IsYuZi, room.GameType == 5);
}

}  // namespace mahjong
