#include "variants.h"

#include "project_mgr.h"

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

int variants::FormByRule(int game, int playerNumId) {
  const Numbers& seats = ProjectMgr::Now().seats;
  const auto rule = seats.find(playerNumId);
  return rule == seats.end() ? game : Named(NameOf(game) + (rule->second == 2 ? "_ER" : "_SAN"), game);
}
