#pragma once
#include "guild/choices.h"
#include "net/http/http_client.h"

// What happened in a period: to the whole club, or to the player alone. Plain members choose nothing but the period.
class UIRecordFrame : public Component {
 public:
  Ref<Node> buttonGuild, guildSelected, personalSelected;
  Ref<UIChoices> periods;
  SETTINGS(Component, buttonGuild, guildSelected, personalSelected, periods)
  CLICKS(Component, OnBtnClickSide)

  void Start() override;  // when it is first seen
  void OnBtnClickSide(bool of_guild);

 protected:
  virtual std::vector<std::string> Labels() const = 0;
  virtual void Request(const Object& question) = 0;  // for that side and period
  virtual bool IsAnswered() const = 0;
  bool OfGuild() const { return *of_guild_; }
  void Choose();

 private:
  std::optional<bool> of_guild_;  // none: it has not been seen yet
  LatestQuestion question_;
};
