#include "moves.h"

#include "engine/stage.h"
#include "space_tiles.h"

namespace mahjong {

constexpr double kSeconds = 0.15, kBetweenGroups = 0.16;
constexpr int kGroup = 4;

const TileMoves::Move* TileMoves::Find(int owner, Vec2 place) const {
  for (const Move& move : moves_)
    if (move.owner == owner && move.to == place) return &move;
  return nullptr;
}

Vec2 TileMoves::ShownPosition(int display_index, Vec2 place) const {
  constexpr Vec2 kOffScreen{0, -40};
  const Move* move = Find(display_index, place);
  if (!move) return place;
  const double passed = (Stage::Now().game_time - move->begins) / kSeconds;
  if (passed < 0) return place + kOffScreen;  // it hasn't been dealt yet
  const float left = 1 - std::min(static_cast<float>(passed), 1.0f);
  return Mix(move->to, move->from, left * left);
}

// For each tile, returns the one that it was before, or null. Equal tiles look the same, so any of them will do. But if
// the player has discarded a raised tile, the one that he keeps must not seem to come from there.
std::vector<const TileMoves::Spot*> TileMoves::FindTilesAgain(const std::vector<Spot>& before,
                                                              const std::vector<Spot>& now) {
  using Rule = bool (*)(const Spot& was, const Spot& is);
  constexpr Rule kRules[] = {
      [](const Spot& was, const Spot& is) {
        return was.owner == is.owner && was.tile == is.tile && was.type == is.type && was.height == is.height;
      },
      [](const Spot& was, const Spot& is) {
        return was.owner == is.owner && was.tile == is.tile && was.type == is.type;
      },
      [](const Spot& was, const Spot& is) { return was.owner == is.owner && was.tile == is.tile; },
      [](const Spot& was, const Spot& is) {  // a claimed discard
        return was.type == SHWOTYPE::OUT && is.type == SHWOTYPE::GROUP && was.tile == is.tile;
      },
      [](const Spot& was, const Spot& is) { return was.owner == is.owner && !was.tile; },  // from a hidden hand
  };
  std::vector<const Spot*> found(now.size());
  std::vector<bool> taken(before.size());
  for (const Rule& is_same : kRules)
    for (size_t i = 0; i < now.size(); ++i)
      for (size_t k = 0; !found[i] && k < before.size(); ++k) {
        if (taken[k] || !is_same(before[k], now[i])) continue;
        found[i] = &before[k];
        taken[k] = true;
      }
  return found;
}

// Where a tile is shown that now belongs to `spot`. On the 3D table, the local player's tiles face him, and have
// positions on the screen.
Vec2 TileMoves::FormerPosition(const Spot& was, const Spot& is, bool is3d) const {
  const auto faces_player = [=](const Spot& spot) {
    return is3d && !spot.owner && (spot.type == SHWOTYPE::HOLD || spot.type == SHWOTYPE::GROUP);
  };
  const Vec2 shown = ShownPosition(was.owner, was.place);
  if (faces_player(was) == faces_player(is)) return shown;
  return faces_player(is) ? SpaceTiles::TableToScreen(shown) : SpaceTiles::HandToTable(shown);
}

void TileMoves::AddLeavingTiles(std::vector<MjCard>& cards) const {
  constexpr double kLeaves = 0.25;  // seconds
  constexpr Vec2 kToMiddle{0, 2.5f};
  for (const Leaving& tile : leaving_) {
    const float way = static_cast<float>((Stage::Now().game_time - tile.began) / kLeaves);
    if (way >= 1) continue;
    const Color color{.a = static_cast<uint8_t>(255 * (1 - way))};
    cards.push_back({.tile = tile.tile, .at = tile.from + kToMiddle * way, .level = 2, .color = color});
  }
}

void TileMoves::Follow(const std::vector<MjCard>& cards, bool dealt, bool is3d) {
  constexpr Vec2 kFromMiddle[] = {{0, 1.4f}, {-1, 0}, {0, -1}, {1, 0}};  // where a player's drawn tile appears
  const double now = Stage::Now().game_time;
  std::vector<Spot> spots;
  spots.reserve(cards.size());
  for (const MjCard& card : cards) spots.push_back({card.tile, card.owner, card.type, card.height, card.at});
  std::erase_if(moves_, [=](const Move& move) { return now >= move.begins + kSeconds; });
  if (spots == spots_) return;
  const TileMoves old = std::exchange(*this, {});
  spots_ = std::move(spots);
  if (old.spots_.empty() && !dealt) return;

  const std::vector<const Spot*> before = FindTilesAgain(old.spots_, spots_);
  for (const Spot& was : old.spots_)
    if (was.height == Height::Raised && !std::ranges::count(before, &was))
      leaving_.push_back({was.tile, was.place, now});

  double begins = now;  // of the newest tile in the player's hand
  int received = 0;
  for (size_t i = 0; i < spots_.size(); ++i) {
    const Spot& spot = spots_[i];
    if (i && spots_[i - 1].owner != spot.owner) {
      begins = now;
      received = 0;
    }
    if (spot.type == SHWOTYPE::OUT || spot.height == Height::Finger) continue;
    const Spot* was = before[i];
    const Move* move = was ? old.Find(was->owner, was->place) : nullptr;
    const bool is_dealt_later = move && move->begins > now;
    if (is_dealt_later) begins = move->begins;
    if (was && was->place == spot.place) {
      if (move) moves_.push_back(*move);
    } else if (was && !is_dealt_later) {
      moves_.push_back({spot.owner, old.FormerPosition(*was, spot, is3d), spot.place, now});
    } else if (spot.type == SHWOTYPE::HOLD) {
      if (!was && received++ && received % kGroup == 1) begins += kBetweenGroups;
      moves_.push_back({spot.owner, spot.place + kFromMiddle[spot.owner], spot.place, begins});
    }
  }
}

}  // namespace mahjong
