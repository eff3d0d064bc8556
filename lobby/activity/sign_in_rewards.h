#pragma once
#include <map>

#include "core/ui/panel.h"
#include "reward.h"

struct AccumAward {  // for having signed in so often
  int accumulate = 0;
  std::vector<AwardItem> items;
  FIELDS(AccumAward, accumulate, items)
};

struct SignInState : PlatformReply {
  std::string ErrMsg;
  int today_signin = 0;  // 1: the player has signed in today
  int accumulate_signin = 0;
  std::map<std::string, std::vector<AwardItem>> daily_award_for_client;  // "day1" to "day7"
  std::vector<AccumAward> accum_award_for_client;
  std::map<std::string, std::string> accumulate_award_status;  // by the count: "1" can be claimed, "2" was
  FIELDS(SignInState, ErrMsg, today_signin, accumulate_signin, daily_award_for_client, accum_award_for_client,
         accumulate_award_status)

  enum class Today { Signed, UnSigned, CanClaim };
  Today GetTodaySignStatus() const;
  int DaysOfThisWeek() const;  // that are signed
  std::string GetAccumulateAwardStatus(int accumulate) const;
  std::string NextAwards() const;  // of the next sign-in
};

class UIDayReward : public Component {
 public:
  Ref<Text> rewardNum;
  Ref<Image> rewardType;
  Ref<Node> rewardGot, rewardSelected;
  SETTINGS(Component, rewardNum, rewardType, rewardGot, rewardSelected)
  void initItem(const std::vector<AwardItem>& awards, bool isGot, bool isSelected);
};

class UIMoreReward : public Component {
 public:
  Ref<Text> count, leftText, detail;
  Ref<Image> iconImg;
  Ref<Node> rewardGot, rewardSelected, deatilBg;
  SETTINGS(Component, count, leftText, detail, iconImg, rewardGot, rewardSelected, deatilBg)
  CLICKS(Component, OnItemClick)
  void InitItem(const AccumAward& award, const SignInState& state);
  void OnItemClick() { deatilBg->Show(!deatilBg->Shown()); }
};

// A reward for every day of the week, and others for having come so often.
class UIAct_SignInCoin : public Component {
 public:
  std::vector<Ref<UIDayReward>> rewards;
  Ref<Node> content, progress;     // the track of the rewards for counts, and its filled part
  Ref<UIMoreReward> lastestRward;  // copied for each of them
  Ref<Text> nextTips;
  Ref<Node> done, sign, claim;  // one for each state of today
  SETTINGS(Component, rewards, content, progress, lastestRward, nextTips, done, sign, claim)
  CLICKS(Component, OnSignClick, OnClaimClick)

  void OnEnable() override { ReqInfo(); }
  void OnSignClick();
  void OnClaimClick();

 private:
  void ReqInfo();
  void Refresh(const SignInState& state);
  void ShowTrack(const SignInState& state);
  void Claim(const char* operation);
  LatestQuestion question_;
};

class BaseAwardItem : public Component {
 public:
  Ref<Image> rewardIcon;
  Ref<Text> rewardText, rewardName;
  SETTINGS(Component, rewardIcon, rewardText, rewardName)
  void InitItem(const AwardItem& award);
};

// What the player has just got.
class UIAwardDialog : public UIWindows {
 public:
  Ref<BaseAwardItem> item;
  Ref<ScrollView> shelf;
  SETTINGS(UIWindows, item, shelf)
  void OnOpen(Arg awards) override;
};
