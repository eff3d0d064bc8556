#include "loading.h"

#include "core/global_event.h"
#include "engine/stage.h"
#include "ui_def.h"

// ---- who waits ----

Waiting::Waiting(const Look& look) : asked_(std::make_shared<Asked>(look, Stage::Now().now)) {
  all_.push_back(asked_);
  UILoading::Appear();
}

std::shared_ptr<const Waiting::Asked> Waiting::Newest() {
  std::erase_if(all_, [](const auto& asked) { return asked.expired(); });
  return all_.empty() ? nullptr : all_.back().lock();
}

bool Waiting::Any() { return static_cast<bool>(Newest()); }

Waiting WaitForServer(const std::string& text, float delayTime) {
  const auto sign_out = [] { GlobalEvent::onLogout.Invoke(""); };
  return Waiting({.txt = text, .btnTxt = "退出登录", .callback = sign_out, .showBtnTime = 8, .delayTime = delayTime});
}

// ---- the overlay ----

static Ref<UILoading> overlay;

void UILoading::Appear() {
  const auto wanted = [] { return !overlay && Waiting::Any(); };
  const auto arrived = [](Ref<Node> node) {
    overlay = node ? node->Get<UILoading>() : nullptr;
    UIRoot::AddChild(overlay, UI_LAYER::TOAST);
  };
  if (wanted()) UIRes::LoadPrefab(UIDef::UI_LOADING, arrived, "UIWindows", wanted);
}

void UILoading::Settle() {
  const auto asked = Waiting::Newest();
  if (!asked) return Close();
  const double waited = Stage::Now().now - asked->since;
  text->text = asked->look.txt;
  btnText->text = asked->look.btnTxt;
  main->Show(waited >= asked->look.delayTime);
  btn->node().Show(!asked->look.btnTxt.empty() && waited >= asked->look.showBtnTime);
}

void UILoading::OnButton() {
  const auto asked = Waiting::Newest();
  if (asked && asked->look.callback) asked->look.callback();
}
