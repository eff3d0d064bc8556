#pragma once
#include "core/ui/panel.h"
#include "data/tables.h"
#include "engine/controls.h"
#include "strategies.h"

// The first page: the ways to sign in that this build offers.
class UILogin : public UIPage {
 public:
  Ref<CheckBox> checkBox;
  Ref<InputField> openIdInput;
  Ref<Node> logins, traveler, phone, apple, weixin, vivo;
  Ref<Text> diquText;
  SETTINGS(UIPage, checkBox, openIdInput, logins, traveler, phone, apple, weixin, vivo, diquText)
  CLICKS(UIPage, OnBtnSdkLogin, OnBtnTravelerLogin, OnBtnWeixinLogin, OnBtnAppleLogin, OnBtnPhoneLogin,
         OnSelectedProject, OnKeFu)

  void Awake() override;
  void OnOpen(Arg arg) override;
  void Start() override;

  void OnBtnSdkLogin() { Login("", LoginOfPackage()); }
  void OnBtnTravelerLogin() { Login(point::kGuestLogin, LOGIN_TYPE::CUSTOM_LOGIN); }
  void OnBtnWeixinLogin() { Login(point::kChatLogin, LOGIN_TYPE::WX_LOGIN); }
  void OnBtnAppleLogin() { Login(point::kAppleLogin, LOGIN_TYPE::GC_LOGIN); }
  void OnBtnPhoneLogin() { Login(point::kPhoneLogin, LOGIN_TYPE::MSG_LOGIN); }
  void OnSelectedProject();
  void OnKeFu();

 private:
  bool CheckIsChoiceProtol();                      // remembers the tick; without it, says what is missing
  void Login(const char* point, LOGIN_TYPE type);  // an empty point isn't counted
};

// A long text to read.
class UIProtolWindows : public UIWindows {};

// The privacy text, which has to be accepted before anything else.
class UIPrivacyWindows : public UIWindows {
 public:
  CLICKS(UIWindows, OnAgree, OnNoAgree)
  void OnAgree();
  void OnNoAgree();
};
