#include "ui_create_room.h"

#include "core/module_def.h"
#include "lobby/play_time/module_anti_addiction.h"

static ModuleCreateRoom& Module() {
  return dynamic_cast<ModuleCreateRoom&>(*ModuleManager::Instance().GetModule(ModuleDef::MODULE_CREATEROOM));
}

// ---- the tabs ----

void UICreateRoomTab::RefreshUI(int, const GameTab& d) {
  Id = d.id;
  label->text = node().name = d.name;
}

void UICreateRoomTab::SetIsSelected(bool selected) {
  ground->sprite = selected ? "UI_Common/tab_on" : "UI_Common/tab_off";
  layout::Dress(*label, "");
}

// ---- an option ----

void UIOption::InitItem(Option& option) {
  option_ = &option;
  const bool one = option.shown->optionType == 1;
  mark->sprite = std::string("UI_Common/") + (one ? "choice_" : "check_") + (option.IsSelected ? "on" : "off");
  label->text = option.Rule().CreateRoomShowName;
  node().name = label->text;
  if (!option.AttachDesc.empty()) label->text += "<size=18>" + option.AttachDesc + "</size>";
  label->color = option.IsEnable ? Color{74, 56, 38, 255} : Color{200, 200, 200, 255};
  node().Show(option.IsVisible != Visible::Gone);
  node().scale = option.IsVisible == Visible::InVisible ? Vec2{0, 0} : Vec2{1, 1};
}

Ref<UICreateRoom> UIOption::Page() const {
  Ref<Node> above = node();
  while (!above->Get<UICreateRoom>()) above = above->Parent();
  return above->Get<UICreateRoom>();
}

void UIOption::Awake() {
  press->onLongPressed.AddListener(*this, [this] {
    if (const std::string& tips = option_->Rule().tips; !tips.empty()) Page()->ShowOptionTips(node(), tips);
  });
  press->onLongReleased.AddListener(*this, [this] {
    Page()->tipsGo->Show(false);
    if (!option_->Rule().tips.empty()) told_ = Stage::Now().frame;
  });
}

void UIOption::OnClick() {
  if (told_ != Stage::Now().frame) Page()->Clicked(*option_);  // who only read does not choose
}

// ---- the page ----

void UICreateRoom::OnOpen(Arg from) {
  UIPage::OnOpen(from);
  const bool quick = from && from.As<CreateRoomData::FromType>() == CreateRoomData::FromType::GuildQuick;
  createRooms->Show(!quick);
  guildManagers->Show(quick);
}

void UICreateRoom::Start() {
  std::vector<GameTab> all;
  for (const RoomPlayType& family : RoomConfigMgr::Instance().getRoomPlayTypes())
    all.push_back({static_cast<int>(family.id), family.desc});
  families->RefreshItems(all);
  families->SetSelectedById(static_cast<int>(Module().family));
  families->ChangedListener = [this] {
    Module().ChangeRoomPlayType(static_cast<ROOM_TYPE>(families->GetSelectedItem()->Id));
    ShowGames();
  };
  games->ChangedListener = [this] {
    Module().ChangeRoomType(games->GetSelectedItem()->Id);
    ShowOptions();
  };
  ShowGames();
}

void UICreateRoom::ShowGames() {
  std::vector<GameTab> all;
  for (const RoomType* game : RoomConfigMgr::Instance().GamesOf(Module().family)) all.push_back({game->id, game->desc});
  games->RefreshItems(all);
  games->SetSelectedById(Module().game);
  ShowOptions();
}

void UICreateRoom::ShowOptions() {
  contentObj->DestroyChildren();
  items_.clear();
  if (!Module().Options()) return;
  for (const RoomCell& cell : Module().Options()->Cells()) {
    std::string title = cell.Title;
    for (const auto& options : cell.Options) {
      Node& row = line->Clone(contentObj.Get());
      row.Show(true);
      row.FindChildComponent<Text>("title")->text = std::exchange(title, "");
      for (Option* each : options) {
        Node& item = option->node().Clone(row.FindChild("options").Get());
        items_[each] = item.Get<UIOption>();
        items_[each]->InitItem(*each);
      }
    }
  }
  HideEmptyRows();
}

void UICreateRoom::Clicked(Option& option) {
  for (Option* changed : Module().ChangeOptionStatus(option))
    if (const auto item = items_.find(changed); item != items_.end()) item->second->InitItem(*changed);
  HideEmptyRows();
}

void UICreateRoom::ShowOptionTips(const Node& item, const std::string& tips) {
  const auto middle = [](const Node& of) { return of.World().matrix(of.World().box.Center()); };
  tipsGo->SetPosition(middle(item) - middle(node()) + Vec2{0, item.Size().y});
  tipsText->text = tips;
  tipsGo->Show(true);
}

void UICreateRoom::HideEmptyRows() {
  for (int i = 0; i < contentObj->Count(); ++i) {
    const Node& options = *contentObj->Child(i).FindChild("options");
    bool any = false;
    for (int k = 0; k < options.Count(); ++k) any |= options.Child(k).Shown();
    contentObj->Child(i).Show(any);
  }
}

void UICreateRoom::onCreateClick() {
  auto* gate = dynamic_cast<ModuleAntiAddiction*>(ModuleManager::Instance().GetModule(ModuleDef::MODULE_ANTIADDICTION));
  if (gate) gate->openAddict([] { Module().ClickCreateRoom(); });
}
