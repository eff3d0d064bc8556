#include "classes.h"

#include "module_room.h"

std::vector<NamedClass> RoomClasses() {
  return {
      Class<BusinessModule, ModuleRoom>("Game.Module.Room.ModuleRoom"),
  };
}
