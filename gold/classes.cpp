#include "classes.h"

#include "sign_in.h"

std::vector<NamedClass> GoldClasses() {
  return {
      Class<BusinessModule, ModuleGoldLogin>("Game.Module.GoldLogin.ModuleGoldLogin"),
  };
}
