#pragma once
#include "core/ui/panel.h"
#include "editions/project_mgr.h"

// A province on the map.
class UIProjectMapItem : public Component {
 public:
  ProjectNS Project = ProjectNS::None;
  Ref<Node> selectedObj;
  std::function<void(ProjectNS)> ClickCallback;
  SETTINGS(Component, Project, selectedObj)
  CLICKS(Component, OnClick)
  void OnClick() {
    if (ClickCallback) ClickCallback(Project);
  }
};

// Asks whether it shall be the chosen province.
class UIProjectSelected : public Component {
 public:
  Ref<Text> titleText;
  Ref<Node> namePos;
  Ref<Image> mapImg;
  SETTINGS(Component, titleText, namePos, mapImg)
  CLICKS(Component, OnClickSelected, OnClickClose)

  void Show(UIProjectMapItem& selectedItem);
  void OnClickSelected();
  void OnClickClose() { node().Show(false); }

 private:
  ProjectNS Project = ProjectNS::None;
  Ref<Node> shape_;
};

// The map of provinces. It preselects the one in which the player is.
class UIProjectSelector : public UIPage {
 public:
  Ref<Node> mapContent, panel, tips;
  Ref<UIProjectSelected> dialogObj;
  Ref<Image> dialogBg;
  SETTINGS(UIPage, mapContent, panel, tips, dialogObj, dialogBg)

  void Awake() override;
  void OnBtnGoBack() override;

 private:
  void AddProvince(ProjectNS project);
  void RefreshGps();
  void ShowTips(bool found);  // that the selection follows the player's place
  void SetSelected(ProjectNS project);

  std::vector<Ref<UIProjectMapItem>> mapItems;
};
