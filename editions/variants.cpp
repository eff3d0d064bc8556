#include "variants.h"

#include <algorithm>

#include "project_mgr.h"

// ---- by name ----

static std::string NameOf(int game) {
  for (const auto& [name, id] : ProjectMgr::Tables().RoomTypeDef)
    if (id == game) return name;
  return "";
}

static int Named(const std::string& name, int otherwise) {
  const auto& games = ProjectMgr::Tables().RoomTypeDef;
  const auto game = games.find(name);
  return game == games.end() ? otherwise : game->second;
}

int variants::BaseByName(int game) {
  const std::string name = NameOf(game);
  for (const std::string_view form : {"_ER", "_SAN"})
    if (name.ends_with(form)) return Named(name.substr(0, name.size() - form.size()), game);
  return game;
}

int variants::FormByName(int game, const char* form) { return Named(NameOf(game) + "_" + form, game); }

// ---- Guizhou ----

struct Family {
  int config;            // the game whose classes serve it
  int four, three, two;  // players
  bool Has(int game) const { return game == four || game == three || game == two; }
};
constexpr Family kFamilies[] = {{54, 53, 54, 55}, {28, 30, 28, 29}, {59, 59, 60, 61}, {12, 12, 24, 25}};

static const Family* FamilyOf(int game) {
  const auto family = std::ranges::find_if(kFamilies, [&](const Family& f) { return f.Has(game); });
  return family == std::end(kFamilies) ? nullptr : family;
}

int variants::GuizhouFamily(int game) {
  const Family* family = FamilyOf(game);
  return family ? family->config : game;
}

int variants::GuizhouForm(int game, int playerNumId) {
  const Family* family = FamilyOf(game);
  if (!family) return game;
  switch (playerNumId) {
    case 30: return family->four;
    case 31: return family->three;
    case 32: return family->two;
    default: return game;
  }
}

int variants::GuizhouSeats(int game) {
  static const std::vector<int> seats[] = {
      {20, 22, 25, 26, 29, 34, 39, 40, 43, 47, 50, 52, 55, 58, 61, 65, 68, 1028},
      {13, 18, 19, 24, 28, 33, 38, 41, 42, 44, 46, 49, 51, 54, 57, 60, 64, 67, 1029},
      {11, 12, 14, 15, 16, 17, 21, 23, 27, 30, 31, 32, 35, 36, 37, 45, 48, 53, 56, 59, 66, 1030}};
  for (int i = 0; i < 3; ++i)
    if (std::ranges::count(seats[i], game)) return i + 2;
  return 0;
}
