#include "birds.h"

#include "core/edition.h"
#include "core/ui/ui_root.h"
#include "engine/layout.h"
#include "room/room_ui_event.h"

namespace mahjong {

constexpr float kWord = 1, kFlight = 1;  // seconds

static Node& Effect(const char* name) {  // over the table, and gone with it
  return layout::Load(edition::ResPath("Effects/Prefabs/") + name)->Clone(&*UIRoot::Find("UIRoom"));
}

static void Fly(int display) {
  Node& bird = Effect("PZ_UIFX_ZhaNiaoBrid");
  if (display == 1 || display == 2) bird.scale.x = -1;  // to the right
  RoomUIEvent::GetPlayerPosition.Invoke(display, [&bird](Vec2 seat) { MoveTo(bird, seat, kFlight); });
  After(bird, kFlight, [&bird] { bird.Destroy(); });
}

void OnBirds(MJRoomData& room, const GC_ZHANIAO& birds) {
  Node& word = Effect("PZ_UIFX_ZhaNiaoZi");
  word.scale = {0.4f, 0.4f};
  ScaleTo(word, {1, 1}, kWord / 3);
  std::vector<int> displays;
  for (const int seat : birds.seats)
    if (const auto player = room.GetPlayer(seat)) displays.push_back(player->DisplayIdx);
  After(word, kWord, [&word, displays] {
    word.Destroy();
    std::ranges::for_each(displays, Fly);
  });
}

}  // namespace mahjong
