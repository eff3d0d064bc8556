#pragma once
#include "core/module.h"
#include "history/messages.h"

// 战绩: the rooms that the player has finished, their hands, and codes for those that others may look at.
class ModuleHistoryRecord : public BusinessModule {
 public:
  ModuleHistoryRecord();
  void Show(Arg) override;
  void C2SHistoryDetail(std::string summaryId);  // a club's records ask for it, too

 private:
  void HandleMessage(SC_QUERY_SUMMARYLIST_RESPONSE msg);
  void HandMessgeDetail(SC_QUERY_SUMMARYDETAIL_RESPONSE msg);
  void MakeShareMessge(const SC_MARK_SHAREITEMRESPONSE& msg);
  OPERATIONS(ModuleHistoryRecord, C2SHistoryDetail)
};
