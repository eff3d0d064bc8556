#pragma once
#include <functional>
#include <map>

// Where players sit on the plug-in server, by gid. Its services run one at a time, and only they use it.
struct Gate {
  static constexpr int kMatches = 10000;

  struct Game {
    int plugin;                  // in which it runs
    std::function<void()> back;  // what whoever signs in again is told of it
  };
  std::map<int, Game> games;
};
