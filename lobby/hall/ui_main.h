#pragma once
#include "core/ui/panel.h"
#include "module_main.h"

// The hall's page.
class UIMain : public UIPage {
 public:
  Ref<Image> imageHead, velaCreateBtn;
  Ref<Text> nameText, idText, createText;
  std::vector<Ref<Node>> NormalShow, ReviewShow;  // what only the full hall has, and only the reduced one
  SETTINGS(UIPage, imageHead, velaCreateBtn, nameText, idText, createText, NormalShow, ReviewShow)
  CLICKS(UIPage, OnClickMenu)

  void Awake() override;
  void OnOpen(Arg arg) override;
  void Start() override;
  void OnClickMenu(std::string name);

 private:
  void ShowCreateButton();
};

// 绿色游戏: leads to the page for reports, and to the real-name certificate.
class UILvseGame : public UIWindows {
 public:
  CLICKS(UIWindows, OnBtnJubao, OnBtnJianhu)
  void OnBtnJubao();
  void OnBtnJianhu();
};
