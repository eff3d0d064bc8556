#pragma once
#include "core/ui/panel.h"
#include "editions/project_mgr.h"

// The dialog over the map: shows a province, and asks whether the client shall switch to it.
class UIProjectSelected : public Component {
 public:
  Ref<Text> titleText;
  Ref<Node> namePos;
  Ref<Image> mapImg;
  SETTINGS(Component, titleText, namePos, mapImg)
  CLICKS(Component, OnClickSelected, OnClickClose)

  void Show(ProjectNS project, Node& shape);  // as it lies on the map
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
  struct MapItem {
    ProjectNS project;
    Ref<Node> shape, selected;  // its pictures; the one among them that marks the chosen province
  };

  void AddProvince(ProjectNS project);
  void RefreshGps();
  void ShowTips(bool found);  // that the selection follows the player's place
  void SetSelected(ProjectNS project);

  std::vector<MapItem> mapItems;
};
