#pragma once
#include "core/ui/panel.h"
#include "room/room_data.h"

// Who somebody at the table is.
class UIPlayerInfo : public UIWindows {
 public:
  struct PlayerInfo {
    PlayerInfo() = default;
    explicit PlayerInfo(const Player& player)
        : Name(player.Name), Uid(player.UserId), HeadUrl(player.HeadUrl), Assect1001(player.GoldNum) {}
    std::string Name;
    int Uid = 0;
    std::string HeadUrl;
    int Assect1001 = 0;  // gold
  };

  Ref<Image> head;
  std::vector<Ref<Text>> names;
  Ref<Text> id, leftCard;
  Ref<Node> goldText;  // seen in gold-coin rooms
  SETTINGS(UIWindows, head, names, id, leftCard, goldText)

  void OnOpen(Arg arg) override;
  void OnDestroy() override;
};
