#pragma once
#include <string>

#include "net/message.h"

// A match is played at gold-coin tables.

struct GC_MATCHGAMESTART : BaseResponse {  // 331: a table of it begins
  int m_round = 0, m_totalRound = 0;       // the stage, from 1; of how many
  int m_upgrade = 0;                       // so many players come through it
  int m_rank = 0, m_curCount = 0;          // the own rank, and how many are still in
  FIELDS(GC_MATCHGAMESTART, m_round, m_totalRound, m_upgrade, m_rank, m_curCount)
};

struct MatchRoundReportData {  // a seat, after a hand
  int UserID = 0;
  std::string NickName, HeadUrl;
  int CurScore = 0, TotalScore = 0;  // of the hand, and of the match
};
