#include "core/global_event.h"
#include "lobby/game_director.h"
#include "mahjong/table/scene.h"
#include "signed_in.h"

using namespace mahjong;

// Whole rooms, with the mouse: whatever is offered is taken, otherwise the drawn tile goes out again.
class Evening : public SignedIn, public testing::WithParamInterface<const char*> {
 protected:
  Evening() {
    GlobalEvent::onLogout.Invoke("");
    Remember();
    GameDirector::EnterEdition(GetParam(), true);
    Arrive();
  }
  void Open() {
    Click("create");
    Seconds(0.5f);
    Click("UICreateRoom/create");
    Until([&] { return Sees("UIRoomButtons"); }, "the room");
  }
  MJRoomData& room() { return dynamic_cast<MJRoomData&>(*ModuleRoom::Now()->RoomData); }
  MJRoomScene& scene() { return *MJRoomScene::Now(); }

  std::string Offered() {  // the first of the buttons, wins before all others
    return scene().Node_decision->Count() ? scene().Node_decision->Child(0).name : "";
  }
  void Discard() {
    const auto& hand = room().GetMainPlayer()->HoldMjTiles;
    int last = static_cast<int>(hand.size()) - 1;
    while (last && hand[last].Unlickable) --last;
    const Vec2 at = scene().PlaceOf(*room().GetMainPlayer(), last) * World::kUnit;
    Drag(at, {0, 220});
  }
  void PlayHand() {
    std::set<std::string> seen;
    while (true) {
      Until([&] { return Sees("UIRoundReport") || !Offered().empty() || room().canTouch; }, "something to do");
      if (Sees("UIRoundReport")) return;
      if (const std::string button = Offered(); !button.empty()) {
        if (seen.insert(button).second) Photograph(button);
        Click(button + "/Button");
        if (Sees("eatPanel")) Click("eatPanel/Button");
      } else {
        Discard();
      }
    }
  }
};

TEST_P(Evening, FromTheFirstHandToTheLastReport) {
  AnswerRooms(servers, {.wall = {11, 11, 11, 12, 12, 12, 13, 13, 13, 21, 21, 21, 31},
                        .pace = Restarted() ? 0.3f : 0,  // time to see a vote
                        .rounds = 2});
  if (!Restarted()) {
    Open();
    PlayHand();
    Photograph("report1");
    Click("UIRoundReport/next");
    PlayHand();
    Photograph("report2");
    Click("UIRoundReport/over");
    Until([&] { return Sees("UIFinalReport"); }, "the final report");
    return Restart();
  }
  Until([&] { return Sees("UIFinalReport"); }, "the report that was not read yet");
  Seconds(0.5f);
  Photograph("final");
  Click("UIFinalReport/again");
  Until([&] { return Sees("UIRoomButtons") && room().canTouch; }, "another room like it");
  Click("UIRoomButtons/settings");
  Seconds(0.5f);
  Click("UISeting/dismiss");
  Until([&] { return Sees("UIDismissRoom"); }, "the vote");
  Photograph("vote");
  Until([&] { return Sees("UINoticeTips"); }, "its end");
  Photograph("dismissed");
  Click("UINoticeTips/BtnSure");
  Seconds(2);  // until the table has come to rest
  Until([&] { return Sees("UIFinalReport"); }, "the report of a room that was dismissed");
  Click("UIFinalReport/close");
  Until([&] { return Sees("UIMain"); }, "the hall");
  Seconds(1);
  EXPECT_FALSE(Sees("UIFinalReport"));
}
INSTANTIATE_TEST_SUITE_P(, Evening, testing::Values("Shanxi", "Gansu"), [](const auto& info) { return info.param; });
