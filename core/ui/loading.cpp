#include "loading.h"

#include "core/global_event.h"
#include "engine/stage.h"
#include "ui_manager.h"

int UILoading::ShowCount = 0;

void UILoading::ShowLoading(const Look& look) {
  ++ShowCount;
  if (ShowCount > 1 && !uILoading) return;  // it is on its way
  const auto arrived = [look](Ref<UILoading> overlay) {
    if (!overlay) return void(ShowCount = 0);
    if (ShowCount > 0) {
      if (!uILoading) uILoading = overlay;
      uILoading->Apply(look);
    }
    if (overlay != uILoading) overlay->Close();  // nobody waits any more, or another one stands already
  };
  UIManager::Instance().OpenWindow<UILoading>(UIDef::UI_LOADING, {}, arrived, UI_LAYER::TOAST);
}

void UILoading::RemoveLoading() {
  if (ShowCount <= 1) return RemoveAll();
  --ShowCount;
}

void UILoading::RemoveAll() {
  ShowCount = 0;
  if (uILoading) uILoading->Close();
}

void UILoading::Forget() {
  if (uILoading != this) return;
  uILoading = {};
  ShowCount = 0;
}

void UILoading::Apply(const Look& look) {
  look_ = look;
  text->text = look.txt;
  btnText->text = look.btnTxt;
  Refresh();
}

void UILoading::Refresh() {
  main->Show(look_.delayTime <= 0);
  btn->node().Show(look_.isShow && look_.showBtnTime <= 0);
}

void UILoading::Update() {
  look_.delayTime -= Stage::Now().delta;
  look_.showBtnTime -= Stage::Now().delta;
  Refresh();
}

void UILoading::OnButton() {
  if (const auto callback = look_.callback) callback();
  RemoveLoading();
}

void ListenToReconnects(Event<>& lost, Event<>& back, const char* text) {
  static Object always;
  const auto log_out = [] {
    UILoading::RemoveAll();
    GlobalEvent::onLogout.Invoke("");
  };
  lost.AddListener(always, [=] {
    UILoading::ShowLoading(
        {.txt = text, .isShow = true, .btnTxt = "退出登录", .callback = log_out, .showBtnTime = 8, .delayTime = 0.5f});
  });
  back.AddListener(always, [] { UILoading::RemoveLoading(); });
}
