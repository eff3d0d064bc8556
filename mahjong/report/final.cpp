#include "build.h"
#include "core/module_def.h"
#include "core/utils.h"
#include "data/tables.h"

namespace mahjong {

static int At(const std::vector<int>& list, size_t place) { return place < list.size() ? list[place] : 0; }

static bool IsMost(const std::vector<int>& list, size_t place) {  // nobody, where the most is nothing
  const int most = list.empty() ? 0 : *std::ranges::max_element(list);
  return most != 0 && At(list, place) == most;
}

FinalReportData BuildFinalReport(const MJRoomData& room, const GC_FINAL_REPORT& message,
                                 std::vector<ReportDetail> (*details)(const GC_FINAL_REPORT&, size_t place)) {
  FinalReportData report;
  report.CreatorId = At(message.id, 0);
  report.Time = TimeUtils::GetUnixTime();
  report.RoundNum = room.MaxRound;
  report.RoundUnit = 1;
  const bool series = message.series >= 1 && message.series <= 4;
  report.FinalType = !series ? FinalType::End : message.last ? FinalType::BXEnd : FinalType::BXContinue;
  report.m_roomData = room.Record();
  for (size_t place = 0; place < message.id.size(); ++place) {
    const int user = message.id[place];
    if (user <= 0) continue;
    const Ref<Player> player = room.GetPlayerByUid(user);
    report.Players.push_back({.Name = place < message.names.size() ? Adapter::CheckName(message.names[place]) : "",
                              .HeadImageUrl = player ? player->HeadUrl : "",
                              .Uid = user,
                              .DetailList = details(message, place),
                              .Score = At(message.total, place),
                              .IsRoomCreator = room.CreatorId == user,
                              .IsScoreMax = IsMost(message.total, place)});
  }
  return report;
}

void EndRoom(const FinalReportData& report) {
  dynamic_cast<ModuleFinalReport&>(*ModuleManager::Instance().GetModule(ModuleDef::MODULE_FINALREPORT)).Expect(report);
}

// ---- the provinces ----

static std::vector<ReportDetail> Hands(const GC_FINAL_REPORT& message, size_t place) {
  std::vector<ReportDetail> rows;
  if (place < message.hands.size())
    for (const int score : message.hands[place])
      rows.push_back({Fill("第{0}局", rows.size() + 1), std::to_string(score)});
  return rows;
}

static std::vector<ReportDetail> Counts(const GC_FINAL_REPORT& message, size_t place) {
  const auto row = [&](const char* name, const std::vector<int>& list) {
    return ReportDetail{name, std::to_string(At(list, place))};
  };
  return {row("自摸次数", message.drawn), row("接炮次数", message.won), row("点炮次数", message.fed),
          row("暗杠次数", message.concealed), row("明杠次数", message.exposed)};
}

// What each room of a series brought. The totals stand in the order of the places.
static BXEndInfo Series(const GC_FINAL_REPORT& message, const std::vector<std::vector<int>>& totals) {
  BXEndInfo series{.BaShu = static_cast<int>(totals.size())};
  for (const int user : message.id) series.Players.push_back({.Uid = user});
  for (const std::vector<int>& total : totals) {
    const int most = std::max(0, total.empty() ? 0 : *std::ranges::max_element(total));
    for (size_t place = 0; place < std::min(total.size(), series.Players.size()); ++place) {
      series.Players[place].BxBaScores.push_back({total[place], total[place] == most});
      series.Players[place].BxSum += total[place];
    }
  }
  return series;
}

void shanxi::OnFinalReport(MJRoomData& room, const GC_FINAL_REPORT& message) {
  FinalReportData report = BuildFinalReport(room, message, Hands);
  for (ReportePlayerData& player : report.Players)
    player.IsDianPaoMax = IsMost(message.fed, std::ranges::find(message.id, player.Uid) - message.id.begin());
  if (report.FinalType == FinalType::BXEnd && !room.BXFinalData.empty())
    report.BXEndInfo = Series(message, room.BXFinalData);
  EndRoom(report);
}

void gansu::OnFinalReport(MJRoomData& room, const GC_FINAL_REPORT& message) {
  room.MaxRound = message.rounds;
  EndRoom(BuildFinalReport(room, message, Counts));
}

}  // namespace mahjong
