#include "ui_login.h"

#include "core/ui/toast.h"

static void NotYet() { ToastMsg::Instance().ShowMsg("登录服务暂未开放"); }

void UILogin::OnBtnTravelerLogin() { NotYet(); }
void UILogin::OnBtnWeixinLogin() { NotYet(); }
void UILogin::OnBtnPhoneLogin() { NotYet(); }
