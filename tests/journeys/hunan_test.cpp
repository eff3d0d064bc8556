#include "table.h"

class Hunan : public TableJourney {
 protected:
  Hunan() : TableJourney("Hunan") {}
};

TEST_F(Hunan, BeginsWithPiaoAndAnOpeningWin) {
  AnswerRooms(servers, {.wall = {11, 11, 11, 22, 22, 22, 14, 17, 27, 31, 34, 37, 39}, .pace = 0.1f, .extras = {65}});
  Open({"长沙麻将"});
  Until([&] { return Sees("btn_piao2"); }, "the question");
  Seconds(0.5f);
  Photograph("asks");
  Click("btn_piao2");
  Until([&] { return Sees("decision_304"); }, "the opening win");
  Seconds(0.5f);
  Photograph("offered");
  Click("decision_304/Button");
  Until([&] { return !Sees("decision_304"); }, "the answer");
  Seconds(0.6f);
  Photograph("declared");
  UntilMyTurn();
  EXPECT_EQ("飘2分", me().marks["piao"].text);
  CutLine();
  EXPECT_EQ("飘2分", me().marks["piao"].text);
  Photograph("piao");
}

TEST_F(Hunan, TurnsUpTilesAndAsksForTheLast) {
  Open({"长沙麻将"});
  UntilMyTurn();
  servers.main.Push(R"({"msgid":68,"m_pos":2,"m_card":[[1,5],[2,6]]})");
  Until([&] { return !room().GetPlayer(2)->BFlowerMjTiles.empty(); }, "the turned tiles");
  Seconds(0.3f);
  Photograph("turned");
  servers.main.Push(R"({"msgid":117,"m_pos":2,"m_gang":[1,3],"m_card":[[[1,5],[[5,[[1,5]]],[2,[[1,5]]]]],null]})");
  Until([&] { return Sees("UIAfterBarChose"); }, "what can be claimed");
  Seconds(0.5f);
  Photograph("claims");
  EXPECT_EQ(2u, room().GetPlayer(2)->OutMjTiles.size());
  servers.main.Push(R"({"msgid":56,"m_pos":3,"m_color":1,"m_number":5,"m_think":[5,[[1,5]]]})");
  Until([&] { return !Sees("UIAfterBarChose"); }, "somebody's claim");
  servers.main.Push(R"({"msgid":69,"m_pos":0})");
  Until([&] { return Sees("HaiDiLao"); }, "the last tile");
  Seconds(0.5f);
  Photograph("last");
}

TEST_F(Hunan, BeginsWithThree) {
  AnswerRooms(servers, {.pace = 1, .absent = {1}});  // time to see the vote
  Open();
  Until([&] { return room().m_players.size() == 3 && Sees("early"); }, "all who come");
  Click("early");
  Until([&] { return Sees("UIFastStart"); }, "the vote");
  Photograph("vote");
  Until([&] { return room().MaxPlayerNum() == 3; }, "its end");
  UntilMyTurn();
  Seconds(1);
  EXPECT_FALSE(Sees("UIFastStart"));
  Photograph("three");
}
