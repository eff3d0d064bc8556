#include "groups.h"

namespace poker::hints {

int RankOfCard(Card card) {
  if (card < 0 || card > kBigJoker) throw std::out_of_range(Fill("no hints for card {0}", card));
  if (card >= kSmallJoker) return card == kSmallJoker ? kSmallJokerRank : kBigJokerRank;
  return card / 4 + 3;
}

Groups GroupBy(int (*key)(Card), const Cards& cards) {
  Groups groups;
  for (const Card card : cards) {
    auto found = std::ranges::find(groups, key(card), &Group::key);
    if (found == groups.end()) found = groups.insert(found, Group{key(card), {}});
    found->cards.push_back(card);
  }
  return groups;
}

const Cards* FindGroup(const Groups& groups, int key) {
  const auto found = std::ranges::find(groups, key, &Group::key);
  return found == groups.end() ? nullptr : &found->cards;
}

std::vector<Cards> FindPlaysOfOneRank(const Groups& hand, size_t size, const std::function<bool(Card)>& beats) {
  std::vector<Cards> plays;
  for (const auto& [rank, cards] : hand) {
    for (size_t end = cards.size(); end >= size; --end) {
      const Cards play(cards.begin() + end - size, cards.begin() + end);
      if (beats(play.front())) plays.emplace_back(play.rbegin(), play.rend());
    }
  }
  return plays;
}

std::vector<Cards> AddKickers(const std::vector<Cards>& plays, const Groups& hand, size_t kicker_size) {
  std::vector<Cards> longer;
  for (const Cards& play : plays) {
    for (const auto& [rank, cards] : hand) {
      if (rank == RankOfCard(play.front()) || cards.size() < kicker_size) continue;
      longer.push_back(play);
      AppendFirst(longer.back(), cards, kicker_size);
    }
  }
  return longer;
}

void AppendFirst(Cards& cards, const Cards& from, size_t count) {
  cards.insert(cards.end(), from.begin(), from.begin() + count);
}

}  // namespace poker::hints
