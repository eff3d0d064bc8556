#include "classes.h"

#include "hall.h"
#include "sign_in.h"
#include "ui_gold_main.h"

std::vector<NamedClass> GoldClasses() {
  return {
      Class<BusinessModule, ModuleGoldLogin>("Game.Module.GoldLogin.ModuleGoldLogin"),
      Class<BusinessModule, ModuleGoldMain>("Game.Module.GoldCollectMain.ModuleGoldMain"),
      Panel<UIGoldMain>("Game.Module.GoldCollectMain.UIGoldMain", {"GoldCollectMain/UIGoldMain"}),
      Panel<UIGoldRoomType>("Game.Module.GoldCollectMain.UIGoldRoomType"),
      Panel<UIElement>("Game.Module.GoldCollectMain.UIElement"),
  };
}
