#include "classes.h"

#include "login/module_login.h"
#include "login/ui_login.h"
#include "login/ui_phone_login.h"

std::vector<NamedClass> LobbyClasses() {
  return {
      Class<BusinessModule, ModuleLogin>("Game.Module.Login.ModuleLogin"),
      Panel<UILogin>("Game.Module.Login.UILogin", {"Login/UILogin"}),
      Panel<UIPhoneLoginWindows>("Game.Module.Login.UIPhoneLoginWindows", {"Login/UIPhoneLoginWindows"}),
      Panel<UIPrivacyWindows>("Game.Module.Login.UIPrivacyWindows", {"Login/UIPrivateWindows"}),
      Panel<UIProtolWindows>("Game.Module.Login.UIProtolWindows",
                             {"Login/UIProtolWindows", "Login/UIProjectProtolWindows", "Login/UIPrivacyProtolWindows"}),
  };
}
