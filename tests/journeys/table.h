#pragma once
#include "core/global_event.h"
#include "lobby/game_director.h"
#include "mahjong/table/scene.h"
#include "signed_in.h"

using namespace mahjong;

// A player in the hall of an edition, about to open a room with three simulated others.
class TableJourney : public SignedIn {
 protected:
  explicit TableJourney(const std::string& edition) {
    GlobalEvent::onLogout.Invoke("");
    Remember();
    GameDirector::EnterEdition(edition, true);
    Arrive();
  }
  void Open(std::initializer_list<const char*> choices = {}) {
    Click("create");
    Seconds(0.5f);
    for (const char* choice : choices) Click(choice);
    Click("UICreateRoom/create");
    Until([&] { return Sees("UIRoomButtons"); }, "the room");
  }
  MJRoomData& room() { return dynamic_cast<MJRoomData&>(*ModuleRoom::Now()->RoomData); }
  MJPlayer& me() { return *room().GetMainPlayer(); }
  Vec2 At(int tile) { return MJRoomScene::Now()->PlaceOf(me(), tile) * World::kUnit; }
  void UntilMyTurn() {
    Until([&] { return room().canTouch; }, "the own turn");
  }
};

// The same journey in each province whose server deals.
class ProvinceJourney : public TableJourney, public testing::WithParamInterface<const char*> {
 protected:
  ProvinceJourney() : TableJourney(GetParam()) {}
};
inline const auto kDealing = testing::Values("Shanxi", "Gansu");
