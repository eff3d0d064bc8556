#pragma once
#include "messages.h"
#include "ui_round_report.h"

namespace mahjong {

Node& ShowEffect(const char* name);  // over the table, and gone with it

// A word over the table, then a bird to each of the seats.
void FlyBirds(const MJRoomData& room, const std::vector<int>& seats, const char* effect = "PZ_UIFX_ZhaNiaoZi");

struct GC_ZHANIAO : Message {                                  // 74, in Shanxi, Gansu and Neimeng
  std::vector<int> seats = body["m_bird_to_pos"].List(ToInt);  // −1: to nobody
};
void OnBirds(MJRoomData& room, const GC_ZHANIAO& birds);  // the word comes also without any

struct GC_BIRD_INFOS : Message {  // 72, in Guangdong and Hunan: each seat comes with its tile
  GC_BIRD_INFOS(Value body) : Message(body) {
    for (const Bird& bird : ToBirds(body["m_bird_infos"])) seats.push_back(bird.seat);
  }
  std::vector<int> seats;
};

// The drawn tiles in a window over the table, until it is cleared: birds with the number of hits, or horses.
void ShowBirds(const std::vector<Bird>& birds);
void ShowHorses(const std::vector<Bird>& horses);

class ZhuaNiao : public UIWindows {
 public:
  Ref<UIMJGroup> tiles;
  Ref<Text> ma_txt;  // none: the hits aren't counted
  SETTINGS(UIWindows, tiles, ma_txt)
  void OnOpen(Arg birds) override;
};

}  // namespace mahjong
