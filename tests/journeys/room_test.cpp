#include "core/global_event.h"
#include "editions/project_mgr.h"
#include "lobby/game_director.h"
#include "mahjong/table/scene.h"
#include "signed_in.h"

using namespace mahjong;

// A room of Shanxi, with three simulated players.
class Room : public SignedIn {
 protected:
  Room() {
    GlobalEvent::onLogout.Invoke("");
    Remember();
    GameDirector::EnterEdition("Shanxi", true);
    Arrive();
  }
  void Open() {
    Click("create");
    Seconds(0.5f);
    Click("UICreateRoom/create");
    Until([&] { return Sees("UIRoomButtons"); }, "the room");
  }
  MJRoomData& room() { return dynamic_cast<MJRoomData&>(*ModuleRoom::Now()->RoomData); }
  MJPlayer& me() { return *room().GetMainPlayer(); }
  Vec2 At(int tile) { return MJRoomScene::Now()->PlaceOf(me(), tile) * World::kUnit; }
  void Tap(int tile) {
    Drag(At(tile), {});
    Seconds(0.2f);
  }
  void UntilMyTurn() {
    Until([&] { return room().canTouch; }, "the own turn");
  }
};

TEST_F(Room, IsPlayedByMouse) {
  AnswerRooms(servers, {.wall = {11, 14, 17, 21, 24, 27, 31, 34, 37, 41, 42, 43, 44}});
  Open();
  UntilMyTurn();
  Seconds(1);
  Photograph("dealt");

  Tap(3);
  EXPECT_TRUE(me().HoldMjTiles[3].lifted);
  Tap(5);
  EXPECT_FALSE(me().HoldMjTiles[3].lifted);
  Photograph("lifted");
  EXPECT_TRUE(me().OutMjTiles.empty());
  Tap(5);
  Until([&] { return me().OutMjTiles.size() == 1; }, "the discard");
  EXPECT_EQ((Tile{2, 7}), me().OutMjTiles[0].tile);
  Photograph("discarded");

  UntilMyTurn();
  const Tile dragged = me().HoldMjTiles[8].tile;
  Drag(At(8), {40, 100});
  EXPECT_EQ(1u, me().OutMjTiles.size());
  Drag(At(8), {40, 220});
  Until([&] { return me().OutMjTiles.size() == 2; }, "the dragged one");
  EXPECT_EQ(dragged, me().OutMjTiles[1].tile);
  Photograph("dragged");
}
