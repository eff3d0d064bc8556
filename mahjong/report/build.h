#pragma once
#include "messages.h"
#include "room/report/final_report.h"
#include "round_report.h"

// How a hand ends, in the steps that provinces share. A province builds the report, adds what is its own, and ends the
// hand with it.
namespace mahjong {

// `wins` names the table of hands in ScoreDetail.json; without it the rows have no text.
RoundReportData BuildReport(const MJRoomData& room, const GC_ROUND_REPORT& message, const char* wins = nullptr);
void EndHand(MJRoomData& room, const GC_ROUND_REPORT& message, const RoundReportData& report);

// How a room ends: a row for each place that is taken, to which the province adds what it counts.
FinalReportData BuildFinalReport(const MJRoomData& room, const GC_FINAL_REPORT& message,
                                 std::vector<ReportDetail> (*details)(const GC_FINAL_REPORT&, size_t place));
void EndRoom(const FinalReportData& report);

// In a province's table: {"E_M_SINGLE_REPORT", 60, Run<OnRoundReport>}, {"E_M_SINGLE_REPORT_XUEZHAN", 198, …}
namespace shanxi {
void OnRoundReport(MJRoomData& room, const GC_ROUND_REPORT& message);
void OnXuezhanReport(MJRoomData& room, const GC_ROUND_REPORT& message);
void OnFinalReport(MJRoomData& room, const GC_FINAL_REPORT& message);
}  // namespace shanxi
namespace gansu {
void OnRoundReport(MJRoomData& room, const GC_ROUND_REPORT& message);
void OnXuezhanReport(MJRoomData& room, const GC_ROUND_REPORT& message);
void OnFinalReport(MJRoomData& room, const GC_FINAL_REPORT& message);
}  // namespace gansu

}  // namespace mahjong
