#pragma once
#include "core/lists/tabs.h"
#include "core/ui/panel.h"
#include "module_create_room.h"

// A choice on the page.
class UIOption : public Component {
 public:
  Ref<Text> label;
  Ref<Image> mark;
  SETTINGS(Component, label, mark)
  CLICKS(Component, OnClick)
  void InitItem(Option& option);
  void OnClick();

 private:
  Option* option_ = nullptr;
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
  SETTINGS(UIPage, families, games, contentObj, line, createRooms, guildManagers, option)
  CLICKS(UIPage, onCreateClick)

  void OnOpen(Arg from) override;
  void Start() override;
  void onCreateClick();
  void Clicked(Option& option);

 private:
  void ShowGames();
  void ShowOptions();
  void HideEmptyRows();
  std::map<const Option*, Ref<UIOption>> items_;
};
