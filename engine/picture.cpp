#include "picture.h"

#include <SDL_image.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "layout.h"

using Json = nlohmann::json;

static const std::string kAtlases = layout::shared + "SpriteAtlas/";

static const Json& Table(const char* file) {
  static std::map<std::string, Json> tables;
  const auto [place, fresh] = tables.try_emplace(file);
  if (fresh) place->second = Json::parse(std::ifstream(layout::folder + kAtlases + file));
  return place->second;
}

static Vec2 PixelsOf(const std::string& path) {
  unsigned char head[24] = {};
  std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
  if (head[1] != 'P') {  // a photograph from the network, whatever its name says
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> photo(IMG_Load(path.c_str()), SDL_FreeSurface);
    return photo ? Vec2(photo->w, photo->h) : Vec2();
  }
  const auto number = [&](int at) {
    return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
  };
  return {number(16), number(20)};
}

static Picture Look(const std::string& name) {
  Picture picture;
  for (const std::string& folder : {layout::folder + kAtlases, layout::folder, std::string()}) {
    if (folder.empty() != name.starts_with('/')) continue;
    const std::string path = folder + name + (folder.empty() ? "" : ".png");
    if (!std::filesystem::is_regular_file(path)) continue;
    picture.file = path;
    picture.size = PixelsOf(path) * (1 / Picture::kPixels);
    break;
  }
  std::string sprite = name;
  if (sprite.starts_with(kAtlases)) sprite.erase(0, kAtlases.size());
  if (const Json& all = Table("borders.json"); all.contains(sprite)) {
    const Json& border = all[sprite];
    picture.left = border[0];
    picture.top = border[1];
    picture.right = border[2];
    picture.bottom = border[3];
  }
  if (const Json& all = Table("frames.json"); all.contains(sprite)) {
    const Json& frames = all[sprite];
    picture.columns = frames[0];
    picture.rows = frames[1];
    picture.speed = frames[2];
  }
  return picture;
}

const Picture& Picture::Find(const std::string& name) {
  static std::unordered_map<std::string, Picture> known;
  const auto found = known.find(name);
  return found != known.end() && !found->second.file.empty() ? found->second : known[name] = Look(name);
}
