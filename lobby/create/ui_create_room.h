#pragma once
#include "core/lists/tabs.h"
#include "core/ui/long_pressed_btn.h"
#include "core/ui/panel.h"
#include "module_create_room.h"

class UICreateRoom;

// A choice on the page. What it means is told for as long as it is pressed.
class UIOption : public Component {
 public:
  Ref<Text> label;
  Ref<Image> mark;
  Ref<LongPressedBtn> press;
  SETTINGS(Component, label, mark, press)
  CLICKS(Component, OnClick)
  void Awake() override;
  void InitItem(Option& option);
  void OnClick();

 private:
  Ref<UICreateRoom> Page() const;
  Option* option_ = nullptr;
  long told_ = -1;  // the frame in which its tips were left
};

struct GameTab {
  int id = 0;
  std::string name;
};

class UICreateRoomTab : public TabListViewItem<GameTab> {
 public:
  Ref<Text> label;
  Ref<Image> ground;
  SETTINGS(TabListViewItem<GameTab>, label, ground)
  void RefreshUI(int idx, const GameTab& d) override;
  void SetIsSelected(bool selected) override;
};
class UICreateRoomTabs : public UITabListView<UICreateRoomTab, GameTab> {};

// Families of games, their games, and the rules of one.
class UICreateRoom : public UIPage {
 public:
  Ref<UICreateRoomTabs> families, games;
  Ref<Node> contentObj, line, createRooms, guildManagers;
  Ref<UIOption> option;
  Ref<Node> tipsGo;
  Ref<Text> tipsText;
  SETTINGS(UIPage, families, games, contentObj, line, createRooms, guildManagers, option, tipsGo, tipsText)
  CLICKS(UIPage, onCreateClick)

  void OnOpen(Arg from) override;
  void Start() override;
  void onCreateClick();
  void Clicked(Option& option);
  void ShowOptionTips(const Node& item, const std::string& tips);

 private:
  void ShowGames();
  void ShowOptions();
  void HideEmptyRows();
  std::map<const Option*, Ref<UIOption>> items_;
};
