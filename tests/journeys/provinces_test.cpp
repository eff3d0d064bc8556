#include "table.h"

class ARoom : public ProvinceJourney {
 protected:
  Tiles Hand() {
    Tiles tiles;
    for (const HoldTile& held : me().HoldMjTiles) tiles.push_back(held.tile);
    std::ranges::sort(tiles, {}, [](Tile tile) { return tile.color * 10 + tile.number; });
    return tiles;
  }
};

TEST_P(ARoom, IsFoundAsItWas) {
  Open();
  UntilMyTurn();
  for (int tap = 0; tap < 2; ++tap) Drag(At(13), {});
  Until([&] { return !me().OutMjTiles.empty(); }, "the discard");
  UntilMyTurn();
  Seconds(1);
  Photograph("before");
  const Tiles hand = Hand();
  servers.main.Cut();
  Click("reconnect");
  me().HoldMjTiles.clear();
  Seconds(7);
  Until([&] { return !me().HoldMjTiles.empty(); }, "the hand");
  EXPECT_EQ(hand, Hand());
  Seconds(1);
  Photograph("after");
}

TEST_P(ARoom, BeginsWithBetsAndPlaysByItself) {
  const bool shanxi = GetParam() == std::string("Shanxi");
  AnswerRooms(servers, {.pace = 0.1f});
  if (shanxi)
    Open({"宝鸡麻将", "带跑子"});
  else
    Open({"带鱼子"});
  Until([&] { return Sees("btn_pao3"); }, "the bets");
  Seconds(0.5f);
  Photograph("bets");
  Click("btn_pao3");
  UntilMyTurn();
  EXPECT_EQ(3, shanxi ? me().PaoZiNum : me().YuZiNum);
  Seconds(1);
  Photograph("dealt");
  ModuleRoom::Now()->SendMessage("SendAuto", 0);
  Until([&] { return Sees("cancel_auto"); }, "trusteeship");
  Until([&] { return !me().OutMjTiles.empty(); }, "a discard");
  Photograph("trusts");
  Click("cancel_auto");
  Until([&] { return !Sees("cancel_auto"); }, "its end");
}

TEST_P(ARoom, IsLeftForAWhile) {
  Open();
  UntilMyTurn();
  const Tiles hand = Hand();
  Click("back");
  Seconds(0.5f);
  Photograph("asks");
  Click("BtnSure");
  Until([&] { return Sees("UIMain"); }, "the hall");
  Seconds(0.5f);
  Photograph("hall");
  Click("create");
  Until([&] { return Sees("UIRoomButtons") && !me().HoldMjTiles.empty(); }, "the room");
  EXPECT_EQ(hand, Hand());
}

TEST_P(ARoom, IsJoined) {
  Click("join");
  Seconds(0.5f);
  for (const char* key : {"6", "0", "0", "1", "2", "3"}) Click(std::string("UIJoinRoom/") + key);
  Until([&] { return Sees("UIRoomButtons"); }, "the room");
  UntilMyTurn();
  Seconds(1);
  EXPECT_EQ(1, room().MainSeatIdx);
  EXPECT_EQ(3, room().GetPlayer(0)->DisplayIdx);
  Photograph("joined");
}
INSTANTIATE_TEST_SUITE_P(Province, ARoom, kDealing);
