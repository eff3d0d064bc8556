#pragma once
#include "mahjong/message.h"
#include "ui_round_report.h"

namespace mahjong {

constexpr Tile kYaoChicken{3, 1}, kEightCircles{2, 8};

// The chickens of a hand, by the places that the server has for them.
struct ZhuaNiaoData {
  // 幺鸡, 下鸡, 上鸡, 本鸡, 乌骨鸡, and a joy chicken of each suit.
  enum Place { Yao = 0, Below = 1, Above = 2, Own = 3, Black = 4, JoyWan = 5, JoyTong = 6, JoyTiao = 7, kPlaces = 8 };
  using Cards = std::array<Tile, kPlaces>;
  Cards m_Card;                                        // none: there was no such chicken; at Yao what was won with
  std::array<std::optional<Seats>, kPlaces> counts{};  // how many each seat scores; none: nobody was told
  std::optional<Seats> m_huanleji{};                   // 0: the joy ones don't count for that seat; none: no rows
};
ZhuaNiaoData::Cards ToPlaces(const Tiles& tiles);  // the first tile is the first place's
void ShowChickens(const ZhuaNiaoData& chickens);   // until the table is cleared

void ShowChickenEffect(Tile chicken);  // over the table; other tiles have none

// What was turned up, and what each seat scores.
class ZhuaNiaoGZ : public UIWindows {
 public:
  Ref<Image> xia_ji, ben_ji, shang_ji;
  Ref<Node> panel, Image_jinji, Image_chuifengji;
  std::vector<Ref<UIMJGroup>> card_lists;  // by display index
  SETTINGS(UIWindows, xia_ji, ben_ji, shang_ji, panel, Image_jinji, Image_chuifengji, card_lists)
  void OnOpen(Arg chickens) override;

 private:
  void ShowTurned(const ZhuaNiaoData& chickens);
  void ShowRows(const ZhuaNiaoData& chickens);
  void Turn(const Ref<Image>& slot, Tile tile);  // it may be gold, and make others so
  bool IsGold(Tile tile) const;

  bool isJinJi = false, isJinWugu = false, isChuiFengji = false;  // which special ones were turned up
};

}  // namespace mahjong
