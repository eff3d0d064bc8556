#include "core/module_def.h"
#include "table.h"

class NingxiaMahjong : public TableJourney {
 protected:
  NingxiaMahjong() : TableJourney("Ningxia") {}
};

TEST_F(NingxiaMahjong, SendsItsOwnCodeForKong) {
  // tiles by seat, the player first
  SimulateRooms(servers, {.wall = {11, 11, 11, 12, 13, 14, 15, 16, 17, 41, 42, 43, 45,
                                   12, 13, 14, 15, 16, 17, 18, 19, 41, 42, 43, 44, 46,  //
                                   11, 44},
                          .pace = 0.1f});
  Open({"红中赖子"});
  UntilSees(ButtonOf(AGang), "a kong");
  PhotographAtRest("kong");
  Click(ButtonOf(AGang));
  EXPECT_EQ(R"({"m_type":7,"m_think":[[1,1]],"m_msgId":52})", UntilSent(52));
  Until([&] { return me().GroupMjTiles.size() == 1; }, "the kong on the table");
  servers.main.Push(R"({"msgid":51,"m_msgId":51,"m_pos":0,"m_flag":1,"m_time":15,"m_dCount":20,"m_think":[[9,[]]]})");
  UntilSees(ButtonOf(Ting_SX), "the hand is ready");
  PhotographAtRest("ting");
}

TEST_F(NingxiaMahjong, ShowsDistanceBetweenTwoPlayers) {
  Open({"红中赖子"});
  Until([&] { return room().IsPlayerFull(); }, "the other");
  EXPECT_EQ(2, room().GetPlayer(1)->DisplayIdx);
  servers.main.Push(R"({"msgid":86,"m_msgId":86,"m_pos":0,"m_gpsLocation":"银川市,38.4873,106.2309"})");
  servers.main.Push(R"({"msgid":86,"m_msgId":86,"m_pos":1,"m_gpsLocation":"银川市,38.4664,106.2732"})");
  Until([&] { return !room().GetPlayer(1)->Location.empty(); }, "where the other is");
  ModuleManager::Instance().ShowModule(ModuleDef::MODULE_GPS);
  PhotographAtRest("places");
  EXPECT_EQ("4km", TextOf("UIGPS/distance"));
}
