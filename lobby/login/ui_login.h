#pragma once
#include "core/ui/panel.h"

// The first page: the ways to sign in.
class UILogin : public UIPage {
 public:
  CLICKS(UIPage, OnBtnTravelerLogin, OnBtnWeixinLogin, OnBtnPhoneLogin)
  void OnBtnTravelerLogin();
  void OnBtnWeixinLogin();
  void OnBtnPhoneLogin();
};
