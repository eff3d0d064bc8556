#pragma once
#include <functional>
#include <map>
#include <optional>

#include "core/wire/value.h"

constexpr int kDeskEvent = 1480, kDeskEventTold = 11126;  // of leaving and of trusteeship, at gold tables

// Where players sit on the plug-in server, by gid. Its services run one at a time, and only they use it.
struct Gate {
  struct Game {
    int plugin;                  // in which it runs
    std::function<void()> back;  // what whoever signs in again is told of it
    std::function<void(int id, Value message)> hears;
    std::function<bool()> over;
  };
  std::map<int, Game> games;

  std::optional<Game> Find(int gid) const {  // none: it is over, or there was none
    const auto found = games.find(gid);
    if (found == games.end() || found->second.over()) return {};
    return found->second;
  }
};
