#pragma once
#include <nlohmann/json.hpp>

#include "core/wire/value.h"
#include "dealer.h"

namespace dealer {

using Json = nlohmann::json;

Json ToPair(Tile tile);
Json ToPairs(const Tiles& tiles);

template <class List, class Convert>
Json ToList(const List& list, Convert convert) {
  Json all = Json::array();
  for (const auto& entry : list) all.push_back(convert(entry));
  return all;
}

inline bool Has(const std::vector<int>& list, int entry) { return std::ranges::count(list, entry) > 0; }
inline std::string Numbered(const char* key, int number) { return key + std::to_string(number); }

// A discard that keeps a hand ready, and what this would win on then.
struct Hint {
  struct Wait {
    Tile tile;
    int left, fan;
  };
  Tile discard;
  std::vector<Wait> waits;
};
Json ToData(const std::vector<Hint>& hints);

// In what the provinces' servers differ.
struct Dialect {
  int app;  // the edition's number
  bool (*Deals)(int game);
  bool (*HasWild)(int game, const std::vector<int>& rules);  // the red dragon
  int bets;                                                  // the rule by which hands begin with a bet
  const char* club;                                          // its key in 30
  int trust, trusted, on;                                    // ids of trusteeship, and the code that asks for it
  void (*Hints)(Json& turn, const std::vector<Hint>& hints);
  void (*Winner)(Json& report, int seat, Tile tile, const std::vector<int>& names);
};
const Dialect* FindDialect(int app);

}  // namespace dealer
