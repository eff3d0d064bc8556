#include "friends.h"

#include "room/watching.h"

// Friends at a mahjong table in Hainan. After each step, all of them have to see the same.
class MahjongFriends : public Friends<TableJourney> {
 protected:
  explicit MahjongFriends(const RoomPlan& plan) : Friends("Hainan", 4, plan) {}

  // The first of them opens a room, and the others join it one after another, so that each has the seat of his number.
  void MeetInRoom(const std::set<int>& others = {1, 2, 3}) {
    By(0, [&] { Open(); });
    const int number = From(0, [&] { return room().DeskId; });
    for (const int friend_ : others)
      By(friend_, [&] {
        JoinRoom(number);
        UntilSees("UIRoomButtons", "the friend's room");
      });
  }
  void Bet() {
    UntilSees("btn_ga1", "the bets");
    Read();
    Click("btn_ga1");
  }
  void UntilFirstTurn() {
    Until([&] { return room().curPos >= 0; }, "the first turn");
    Seconds(2);
  }
  void Deal() {  // all four bet, and get their tiles
    ByAll([&] {
      Bet();
      UntilFirstTurn();
    });
    ExpectSameTable();
  }
  std::string Table() {  // everything on the table that is the same for all players
    std::string table = Fill("room {0}, hand {1}, {2}", room().DeskId, room().CurRound, room().left);
    for (int seat = 0; seat < room().MaxPlayerNum(); ++seat) {
      const Ref<MJPlayer> player = room().GetPlayer(seat);
      if (!player) continue;
      table += Fill("; {0}{1}: {2} points, {3} tiles", player->Name, player->IsOffline ? " (away)" : "", player->Score,
                    player->HoldMjTiles.size());
      for (const OutTile& discard : player->OutMjTiles) table += Fill(" {0}", Number(discard.tile));
      for (const MJTile& meld : player->GroupMjTiles) table += Fill(" [{0}]", Number(meld.CardTiles.at(0)));
    }
    return table;
  }
  void ExpectSameTable(Line line = Line::current()) {
    ExpectSame([&] { return Table(); }, line);
  }
  bool IsAway(int seat) { return room().GetPlayer(seat)->IsOffline; }
};

class MahjongEvening : public MahjongFriends {
 protected:
  MahjongEvening() : MahjongFriends({.tiles_to_draw = 8, .pace = 0.2f, .rounds = 1}) {}
};

TEST_F(MahjongEvening, CanBeEndedWhileOneIsInHall) {
  MeetInRoom();
  Deal();
  By(3, [&] { LeaveRoomByButton("UIRoomButtons/back"); });
  By({0, 1, 2}, [&] { Until([&] { return IsAway(3); }, "that the fourth is away"); });
  By(0, [&] { ModuleRoom::Now()->DismissRoom(); });
  By({1, 2}, [&] {
    UntilSees("UIDismissRoom/agree", "the vote");
    Read();
    Click("UIDismissRoom/agree");
  });
  // Nobody has asked him, so the others wait until the time is over.
  By({0, 1, 2}, [&] {
    UntilSees("UINoticeTips", "the end of the vote");
    Read();
    Click("UINoticeTips/BtnSure");
    UntilSees("UIFinalReport", "the final report");
  });
  By(3, [&] { EXPECT_FALSE(Sees("UIMain/return")); });
}

TEST_F(MahjongEvening, CanBeWatched) {
  MeetInRoom({1, 2});  // a simulated player takes the last seat
  By({0, 1, 2}, [&] {
    Bet();
    UntilFirstTurn();
  });
  const int number = From(0, [&] { return room().DeskId; });
  By(3, [&] {
    RoomWatchingCtl::Instance().SendWatchDeskRequest(number, RoomWatchingCtl::kFromClub);
    UntilSees("UIRoomButtons", "the table");
    Seconds(2);
    EXPECT_FALSE(room().GetMainPlayer());
  });
  ExpectSameTable();
  By(0, [&] { Discard(); });
  By(3, [&] { Until([&] { return room().GetPlayer(0)->OutMjTiles.size() == 1; }, "the discard"); });
}

// Three friends can claim the first discard: the second for a chow, the third for a pung, and the fourth wins with it.
class ThreeClaims : public MahjongFriends {
 protected:
  ThreeClaims()
      : MahjongFriends({.wall = {15, 11, 19, 41, 42, 43, 44, 45, 46, 47, 33, 35, 37,  // tiles by seat
                                 14, 16, 41, 42, 43, 44, 45, 46, 47, 32, 34, 36, 38,  //
                                 15, 15, 41, 42, 43, 44, 45, 46, 47, 32, 34, 36, 38,  //
                                 21, 22, 23, 24, 25, 26, 27, 28, 29, 31, 31, 13, 14,  //
                                 39},
                        .pace = 0.2f,
                        .rounds = 1}) {}
};

TEST_F(ThreeClaims, WaitForTheOneWhoLostHisConnection) {
  MeetInRoom();
  Deal();
  By(0, [&] { DiscardTile({1, 5}); });
  By({1, 2, 3}, [&] { Until([&] { return !Offered().empty(); }, "the offer"); });
  By(2, [&] { CutLine(); });
  By({0, 1, 3}, [&] { Until([&] { return IsAway(2); }, "that the third is away"); });
  By(1, [&] { Click(ButtonOf(Eat)); });
  By(3, [&] { Click(ButtonOf(Hu)); });
  ByAll([&] { Seconds(5); });
  EXPECT_FALSE(From(0, [&] { return Sees("UIRoundReport"); }));  // he may still want the tile
  By(2, [&] {
    MendLine();
    UntilGone("UILoading", "the reconnect");
    UntilSees(ButtonOf(Guo), "the same offer");
    Read();
    Click(ButtonOf(Guo));
  });
  ByAll([&] { UntilSees("UIRoundReport", "the report"); });
  ExpectSameTable();
}

// Friends who look for the same game at the same time meet in the gold hall.
class GoldFriends : public Friends<TableJourney> {
 protected:
  GoldFriends() : Friends("Hainan", 2, {.pace = 0.2f}) {}
};

TEST_F(GoldFriends, MeetInGoldRoom) {
  ByAll([&] {
    Click("gold");
    UntilSees("UIGoldMain/tiers/ElementButton1002", "the gold hall");
    Read();
    Click("ElementButton1002");
    Until([&] { return MJRoomScene::Now() && room().IsPlayerFull(); }, "the table");
  });
  ExpectSame([&] {
    std::vector<int> users;
    for (int seat = 0; seat < 4; ++seat) users.push_back(room().GetPlayer(seat)->UserId);
    return users;
  });
}
