#include "judge.h"

#include <algorithm>
#include <array>
#include <set>

namespace dealer {

Tiles Suits() {
  Tiles all;
  for (const int colour : {10, 20, 30})
    for (int number = 1; number <= 9; ++number) all.push_back(colour + number);
  return all;
}

Tiles Kinds(Tile red_dragon) {
  Tiles all = Suits();
  for (const Tile wind : {41, 42, 43, 44}) all.push_back(wind);
  for (const int next : {0, 1, 2}) all.push_back(red_dragon + next);
  return all;
}

namespace {

struct Counts {
  std::array<int, 50> of{};
  int wild = 0;

  Counts(const Tiles& tiles, const Tiles& wildcards) {
    for (const Tile tile : tiles) {
      const Tile plain = tile > 50 ? tile - 6 : tile;
      ++(Has(wildcards, tile) ? wild : of.at(plain));
    }
  }
};

// Whether all tiles from `at` on make melds, with wild ones in the places that stay open.
bool Melds(Counts& left, Tile at, bool runs) {
  while (at < 48 && !left.of[at]) ++at;
  if (at == 48) return true;
  const auto take = [&](std::initializer_list<Tile> tiles) {
    const int open = 3 - static_cast<int>(tiles.size());
    for (const Tile tile : tiles) --left.of[tile];
    left.wild -= open;
    const bool there = left.wild >= 0 && std::ranges::all_of(tiles, [&](Tile tile) { return left.of[tile] >= 0; });
    const bool good = there && Melds(left, at, runs);
    for (const Tile tile : tiles) ++left.of[tile];
    left.wild += open;
    return good;
  };
  const int last = runs && at < 40 ? 9 - at % 10 : 0;  // how far a run can reach
  return take({at, at, at}) || take({at, at}) || take({at}) || (last > 1 && take({at, at + 1, at + 2})) ||
         (last > 0 && take({at, at + 1})) || (last > 1 && take({at, at + 2}));
}

bool MeldsAndPair(Counts left, bool runs) {
  const auto pair = [&](Tile tile, int own) {
    if (left.of[tile] < own || left.wild < 2 - own) return false;
    left.of[tile] -= own, left.wild -= 2 - own;
    const bool good = Melds(left, 11, runs);
    left.of[tile] += own, left.wild += 2 - own;
    return good;
  };
  static const Tiles kinds = Kinds();
  return std::ranges::any_of(kinds, [&](Tile tile) { return pair(tile, 2) || (left.wild && pair(tile, 1)); }) ||
         pair(0, 0);
}

bool SevenPairs(const Tiles& concealed, const Tiles& wild) {
  const Counts counts(concealed, wild);
  return concealed.size() == 14 && std::ranges::count_if(counts.of, [](int n) { return n % 2; }) <= counts.wild;
}

}  // namespace

bool Wins(const Tiles& concealed, const Tiles& wild) {
  return SevenPairs(concealed, wild) || MeldsAndPair(Counts(concealed, wild), true);
}

Tiles Waits(const Tiles& concealed, const Tiles& wild, const Tiles& kinds) {
  Tiles waits, with = concealed;
  with.push_back(0);
  for (const Tile tile : kinds) {
    with.back() = tile;
    if (Wins(with, wild)) waits.push_back(tile);
  }
  return waits;
}

constexpr int kHonours = 4;  // the winds' colour; dragons may have one of their own
constexpr int kPlain = 1, kOneSuit = 5, kNoRuns = 7, kSevenPairs = 10;

std::vector<int> Names(const Tiles& concealed, const Choices& melds, const Tiles& wild) {
  std::vector<int> names;
  std::set<int> colours;
  for (const Tile tile : concealed)
    if (!Has(wild, tile)) colours.insert(std::min(tile / 10, kHonours));
  for (const Choice& meld : melds) colours.insert(std::min(meld.tiles[0] / 10, kHonours));
  if (colours.size() <= 1 && !colours.contains(kHonours)) names.push_back(kOneSuit);
  if (SevenPairs(concealed, wild))
    names.push_back(kSevenPairs);
  else if (std::ranges::none_of(melds, [](const Choice& meld) { return meld.think == Chow; }) &&
           MeldsAndPair(Counts(concealed, wild), false))
    names.push_back(kNoRuns);
  return names.empty() ? std::vector{kPlain} : names;
}

int Points(const std::vector<int>& names) { return names[0] == kPlain ? 1 : 1 << names.size(); }

}  // namespace dealer
