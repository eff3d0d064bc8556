#pragma once
#include "standin.h"

// A knock-out match against 33 simulated players. How each table ends for the player is planned: his cards only decide
// how many points he brings to the next one.
struct MatchPlan {
  enum Fate { Promoted, Eliminated, Archived, Won };  // archived: promoted, but the next table is long in coming
  std::vector<Fate> fates = {Promoted, Eliminated, Promoted, Won};
  std::vector<int> stages = {24, 12, 6, 1};  // so many players come through each
  float pace = 1;                            // seconds between two steps
  RoomPlan table = {.pace = 0.9f, .rivals = true};
};
void AnswerMatches(StandIn& servers, const MatchPlan& plan = {});
