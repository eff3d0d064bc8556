#pragma once
#include "dialects.h"
#include "history/messages.h"

// What the record service keeps: hands that can be looked at again, and the rooms that are over.
namespace dealer {

// A hand as it was dealt, and what each seat did from there on.
struct Recording {
  Hand hand;
  std::vector<std::pair<int, Choice>> done = {};
};

using Replay = SC_QUERY_CUSTOMREPLAYRESPONSE_REPALY;
using KeptHand = SC_QUERY_SUMMARYDETAIL_RESPONSE_DATAIL_REPLAYS;
using KeptRoom = SC_QUERY_SUMMARYLIST_RESPONSE_BASES;

// The id of its replay; none where no edition's text is known yet.
std::string KeepHand(std::string_view edition, const Recording& recording, const Desk& desk,
                     const std::vector<int>& bets, Replay replay);
void KeepRoom(int gid, KeptRoom room, const std::vector<KeptHand>& hands);

}  // namespace dealer
