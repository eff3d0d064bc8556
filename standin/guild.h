#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

// A desk of a club, which is a room of the game server as well.
struct ClubDesk {
  int number = 0, club = 0, game = 0, seats = 4, rounds = 8;
  std::vector<int> rules = {};
  std::vector<int> users = {};  // who sits there
  int played = 0;
};

// Both servers know them: each call is complete in itself.
class ClubDesks {
 public:
  std::optional<ClubDesk> Find(int number);
  std::vector<ClubDesk> Of(int club);  // 0: all
  void Open(const ClubDesk& desk);
  void Close(int number);
  void Leave(int number, int user);  // whoever opened it takes it along

 private:
  std::mutex mutex_;
  std::map<int, ClubDesk> desks_;
};
