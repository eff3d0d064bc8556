#include "cards.h"
#include "table.h"

// Auto-play (托管) continues from hand to hand. If the player leaves the room and returns, he still sees that it is on,
// and can end it.
template <class Room>
class AutoPlayJourney : public Room, public testing::WithParamInterface<const char*> {
 protected:
  AutoPlayJourney() : Room(GetParam()) { SimulateRooms(this->servers, {.tiles_to_draw = 30, .pace = 2}); }

  void VisitHallAndEndAutoPlay(const char* next) {
    this->UntilMyTurn();
    this->TurnOnAutoPlay();
    this->UntilSees("cancel_auto", "auto-play");
    this->UntilSees(next, "the result");
    this->Read();
    this->Click(next);
    this->Read();
    this->LeaveRoomByButton("UIRoomButtons/back");
    this->Read();
    this->Click("create");
    this->UntilSees("UIRoomButtons", "the room");
    this->Read();
    this->Photograph("back");
    EXPECT_TRUE(this->Sees("cancel_auto"));
    this->LoseConnectionBriefly();
    this->Read();
    EXPECT_TRUE(this->Sees("cancel_auto"));

    const auto my_turn = [&] {
      return this->room().IsHandOnTable() && this->room().curPos == this->room().MainSeatIdx;
    };
    this->Until([&] { return this->Sees("UIRoomButtons/prepare") || my_turn(); }, "the next hand");
    if (this->Sees("UIRoomButtons/prepare")) this->Click("UIRoomButtons/prepare");
    this->Until(my_turn, "the player's turn");
    this->Frames(5);
    this->Photograph("next_hand");
    this->Click("cancel_auto");
    this->UntilGone("cancel_auto", "its end");
    this->UntilMyTurn();
    this->Photograph("plays");
    EXPECT_TRUE(this->MayAct());
  }
};

using CardAutoPlay = AutoPlayJourney<CardJourney>;
TEST_P(CardAutoPlay, StaysOnWhilePlayerIsInHall) {
  Open("跑得快");
  VisitHallAndEndAutoPlay("UIPokerSingleResult/next");
}
INSTANTIATE_TEST_SUITE_P(, CardAutoPlay, testing::Values("Guangdong", "Guizhou", "Anhui"),
                         [](const auto& info) { return info.param; });

using MahjongAutoPlay = AutoPlayJourney<TableJourney>;
TEST_P(MahjongAutoPlay, StaysOnWhilePlayerIsInHall) {
  Open();
  VisitHallAndEndAutoPlay("UIRoundReport/next");
}
INSTANTIATE_TEST_SUITE_P(, MahjongAutoPlay, testing::Values("Hainan", "Fujian", "Yunnan"),
                         [](const auto& info) { return info.param; });
