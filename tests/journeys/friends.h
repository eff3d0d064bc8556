#pragma once
#include <set>

#include "cards.h"
#include "engine/config.h"
#include "group.h"
#include "table.h"

// Journeys in which several friends meet in one room. Each of them has a client of his own. The journey says who acts:
//
//   By(0, [&] { Open(); });                                     one friend acts, and the others look on
//   By({1, 2}, [&] { Click("UIDismissRoom/agree"); });          both at once
//   const int number = From(0, [&] { return room().DeskId; });  what one of them sees, for all
//   ExpectSame([&] { return room().DeskId; });                  all have to see the same
template <class Table>
class Friends : private Group, public Table {
 protected:
  Friends(const std::string& edition, int friends, const RoomPlan& plan, const Variations& variations = {})
      : Group(friends,
              [=](SimulatedServers& servers) {
                servers.SetVariations(Table::WithPoorConnection(variations));
                SimulateRooms(servers, plan);
                SimulateGoldRooms(servers, plan);
              }),
        Table(edition) {}

  template <class Act>
  void By(const std::set<int>& friends, Act act) {
    Listen();
    if (friends.contains(client())) {
      act();
      Say("done");
    }
    const auto acts = [this](int each) { return Said(each).empty(); };
    while (std::ranges::any_of(friends, acts)) this->Frames(1);
  }
  template <class Act>
  void By(int client, Act act) {
    By(std::set{client}, act);
  }
  template <class Act>
  void ByAll(Act act) {
    By(All(), act);
  }
  template <class Read>
  auto From(int client, Read read) {
    using Value = decltype(read());
    Gather({client}, read);
    return nlohmann::json::parse(Said(client)).template get<Value>();
  }
  template <class Read>
  void ExpectSame(Read read, std::source_location line = std::source_location::current()) {
    Gather(All(), read);
    for (int other = 1; other < clients() && !client(); ++other)  // the first client compares
      EXPECT_EQ(Said(0), Said(other)) << "line " << line.line() << ", client " << other;
  }

  std::set<int> All() const {
    std::set<int> all;
    for (int each = 0; each < clients(); ++each) all.insert(each);
    return all;
  }
  // This client loses its connection, and can't connect again until MendLine().
  void CutLine() {
    config::Set("main_port", "1");
    RunOnServers([](SimulatedServers& servers, int gid) { servers.main.Disconnect(gid); }, GidOfClient(client()));
    this->UntilSees("UILoading", "the lost connection");
  }
  void MendLine() { ConnectClient(); }
  using Group::RunOnServers;

 private:
  template <class Read>
  void Gather(const std::set<int>& friends, Read read) {
    Listen();
    if (friends.contains(client())) Say(nlohmann::json(read()).dump());
    this->Frames(1);
  }
};
