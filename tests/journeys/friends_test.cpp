#include "friends.h"

#include "room/watching.h"

// Friends at a mahjong table in Hainan. After each step, all of them have to see the same.
class MahjongFriends : public Friends<TableJourney> {
 protected:
  explicit MahjongFriends(const RoomPlan& plan, const Variations& variations = {})
      : Friends("Hainan", 4, plan, variations) {}

  // The first of them opens a room, and the others join it one after another, so that each has the seat of his number.
  void MeetInRoom(const std::set<int>& others = {1, 2, 3}) {
    By(0, [&] { Open(); });
    const int number = From(0, [&] { return room().DeskId; });
    for (const int each : others)
      By(each, [&] {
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

TEST_F(MahjongEvening, GoesOnInOneRoomThoughTwoAskForIt) {
  MeetInRoom();
  Deal();
  ByAll([&] { PlayHand(); });
  ExpectSameTable();
  ByAll([&] { OpenFinalReport(); });
  const int last = From(0, [&] { return room().DeskId; });
  By({1, 2}, [&] {
    OpenRoomWithSameRules();
    UntilSees("UIRoomButtons", "the next room");
    Seconds(1);
    EXPECT_FALSE(Sees("UINoticeTips"));  // the other's invitation leads to the same room
  });
  By({0, 3}, [&] {
    UntilSees("UINoticeTips/BtnSure", "the invitation");
    Read();
    Click("UINoticeTips/BtnSure");
    UntilSees("UIRoomButtons", "the next room");
  });
  Deal();
  EXPECT_NE(last, From(0, [&] { return room().DeskId; }));
}

TEST_F(MahjongEvening, CanBeginWithoutFourth) {
  MeetInRoom({1, 2});  // the last friend stays in the hall, so no simulated player takes his seat yet
  By(0, [&] {
    Click("UIRoomButtons/early");
    UntilSees("UINoticeTips", "whether he really doesn't want to wait");
    Read();
    Click("UINoticeTips/BtnSure");
  });
  By({1, 2}, [&] {
    UntilSees("UIFastStart/agree", "the vote");
    Read();
    Click("UIFastStart/agree");
  });
  By({0, 1, 2}, [&] {
    UntilVoteEnds();
    Bet();
    UntilFirstTurn();
    EXPECT_EQ(3, room().MaxPlayerNum());
  });
}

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

// Each player who opens another room with the same rules gets one of his own.
class SeparatedFriends : public MahjongFriends {
 protected:
  static Variations SeparatesFriends() {
    Variations variations;
    variations.separates_friends = true;
    return variations;
  }
  SeparatedFriends() : MahjongFriends({.tiles_to_draw = 8, .pace = 0.2f, .rounds = 1}, SeparatesFriends()) {}
};

TEST_F(SeparatedFriends, MeetAgainIfTwoOpenRoomAtOnce) {
  MeetInRoom();
  By(0, [&] {
    Bet();
    Until([&] { return OnScreen().contains("other_bets: 等待其他玩家选择"); }, "that he has to wait for the others");
    Photograph("bets");
  });
  By({1, 2, 3}, [&] { Bet(); });
  ByAll([&] { UntilFirstTurn(); });
  By(0, [&] { ModuleRoom::Now()->DismissRoom(); });
  By({1, 2, 3}, [&] {
    UntilSees("UIDismissRoom/agree", "the vote");
    Read();
    Click("UIDismissRoom/agree");
  });
  ByAll([&] {
    UntilSees("UINoticeTips", "the end of the vote");
    Read();
    Click("UINoticeTips/BtnSure");
    UntilSees("UIFinalReport", "the final report");
    Read();
  });
  const int last = From(0, [&] { return room().DeskId; });
  By({0, 1}, [&] { OpenRoomWithSameRules(); });
  const auto accept = [&] {
    if (Sees("UINoticeTips/BtnSure")) Click("UINoticeTips/BtnSure");
  };
  const auto meets_all = [&] {
    const auto now = ModuleRoom::Now()->RoomData;
    return now && now->DeskId != last && now->IsPlayerFull();
  };
  ByAll([&] { Until(meets_all, "the other friends", accept); });
  ExpectSame([&] { return room().DeskId; });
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

// Two friends and two simulated players, in each province.
class FriendsIn : public Friends<TableJourney>, public testing::WithParamInterface<const char*> {
 protected:
  FriendsIn() : Friends(GetParam(), 2, {.tiles_to_draw = 40, .pace = 0.2f, .rounds = 1}) {}
};

TEST_P(FriendsIn, SeeSameScores) {
  By(0, [&] { Open(); });
  const int number = From(0, [&] { return room().DeskId; });
  By(1, [&] { JoinRoom(number); });
  ByAll([&] {
    UntilMyTurn();
    PlayHand();
  });
  ExpectSame([&] {
    std::vector<std::pair<int, int>> scores;
    for (int seat = 0; seat < room().MaxPlayerNum(); ++seat)
      scores.push_back({room().GetPlayer(seat)->UserId, room().GetPlayer(seat)->Score});
    return scores;
  });
}
INSTANTIATE_TEST_SUITE_P(, FriendsIn, testing::ValuesIn(Provinces()), [](const auto& info) { return info.param; });

static std::vector<int> UsersBySeat(const RoomData& room) {
  std::vector<int> users;
  for (int seat = 0; seat < room.MaxPlayerNum(); ++seat) users.push_back(room.GetPlayer(seat)->UserId);
  return users;
}

// Friends who look for the same game, or sign up for a match, at the same time sit at one table.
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
  ExpectSame([&] { return UsersBySeat(room()); });
}

class MatchFriends : public Friends<CardJourney> {
 protected:
  MatchFriends() : Friends("Hainan", 2, {}) {}
};

TEST_F(MatchFriends, MeetInMatch) {
  ByAll([&] {
    Click("match");
    UntilSees("UIMatchHall/apply", "the match hall");
    Read();
    Click("UIMatchHall/apply");
    Until([&] { return Sees("MatchRoomInfo") && room().IsPlayerFull(); }, "the table");
  });
  ExpectSame([&] { return UsersBySeat(room()); });
}

class CardEvening : public Friends<CardJourney> {
 protected:
  CardEvening() : Friends("Hainan", 3, {.pace = 0.2f, .rounds = 1}) {}
};

TEST_F(CardEvening, ShowsSameScoresToAll) {
  By(0, [&] { Open("经典斗地主"); });
  const int number = From(0, [&] { return room().DeskId; });
  By({1, 2}, [&] { JoinRoom(number); });
  By(0, [&] { ChooseBid("3分"); });
  ByAll([&] { PlayHand(); });
  ExpectSame([&] {
    std::vector<int> scores;
    for (int seat = 0; seat < 3; ++seat) scores.push_back(room().GetPlayer(seat)->Score);
    return scores;
  });
}
