#include "classes.h"

#include "login/module_login.h"
#include "login/ui_login.h"

std::vector<NamedClass> LobbyClasses() {
  return {
      Class<BusinessModule, ModuleLogin>("Game.Module.Login.ModuleLogin"),
      Panel<UILogin>("Game.Module.Login.UILogin", {"Login/UILogin"}),
  };
}
