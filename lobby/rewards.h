#pragma once
#include "engine/widgets.h"

// What the services give away, by its type: the ledger, tasks, sign-in rewards and mails show it with these.
struct RewardKind {
  int type;
  const char *name, *picture;
};

constexpr int kManyDailyRewards = -2, kManyCountedRewards = -1, kRedPackets = 888;  // below 0: several, shown as one
constexpr RewardKind kRewardKinds[] = {
    {kManyDailyRewards, "大礼盒", "UI_Activity/box"},
    {kManyCountedRewards, "宝箱", "UI_Activity/chest"},
    {kRedPackets, "红包", "UI_Activity/red_packet"},
    {1001, "金币", "UI_Activity/ioc_jinbi"},
    {1002, "钻石", "UI_Activity/ioc_zuanshi"},
    {1003, "房卡", "UI_Activity/ioc_fangka"},
    {1004, "礼券", "UI_Activity/voucher"},
};

// Rewards stand in the middle of their shelf. More than fit there begin at the left, and can be scrolled through.
inline void SettleRewards(ScrollView& shelf, size_t count) {
  Node& content = *shelf.content;
  const float width = count * content.Get<Grid>()->cell.x, hidden = width - shelf.node().Size().x;
  shelf.horizontal = hidden > 0;
  content.SetSize({width, content.Size().y});  // before the shelf looks where it ends
  content.SetPosition({std::max(hidden, 0.0f) / 2, 0});
}

inline const RewardKind* FindRewardKind(int type) {
  for (const RewardKind& kind : kRewardKinds)
    if (kind.type == type) return &kind;
  return nullptr;
}

inline void ShowReward(Image& picture, int type) {  // or hides it, where the type isn't known
  const RewardKind* kind = FindRewardKind(type);
  picture.node().Show(kind);
  if (kind) picture.sprite = kind->picture;
}
