#include "room/watching.h"
#include "table.h"

class Hainan : public TableJourney {
 protected:
  Hainan() : TableJourney("Hainan") {}
};

TEST_F(Hainan, WarnsOfWhoPaysForAllAndIsEndedByAManager) {
  AnswerRooms(servers, {.pace = 0.3f, .extras = {175, 487}});
  Open({"海南赖子"});
  Until([&] { return Sees("btn_ga4"); }, "the stakes");
  Seconds(0.5f);
  Photograph("stakes");
  Click("btn_ga4");
  Until([&] { return !me().HoldMjTiles.empty(); }, "the deal");
  Seconds(0.7f);
  Photograph("warned");
  UntilMyTurn();
  Throw(13);
  Until([&] { return Sees("UINoticeTips"); }, "the end");
  Seconds(0.5f);
  Photograph("ended");
}

TEST_F(Hainan, BeginsWithThree) {  // and its server leads into the room for them
  AnswerRooms(servers, {.pace = 0.5f, .absent = {3}});
  StartWithThree();
}

TEST_F(Hainan, IsWatched) {
  AnswerRooms(servers, {.pace = 0.2f});
  RoomWatchingCtl::Instance().SendWatchDeskRequest(600123, RoomWatchingCtl::kFromClub);
  Until([&] { return Sees("UIRoomButtons") && room().m_players.size() == 4; }, "the table");
  EXPECT_FALSE(room().GetMainPlayer());
  Until([&] { return room().GetPlayer(0)->OutMjTiles.size() > 4; }, "some discards");
  EXPECT_FALSE(Sees("btn_ga1"));
  Seconds(0.5f);
  EXPECT_FALSE(Sees("SidebarView"));  // nothing covers the hand
  PhotographScreens("played");
}
