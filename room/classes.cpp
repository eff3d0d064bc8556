#include "classes.h"

#include "dismiss/dismiss_room.h"

std::vector<NamedClass> RoomClasses() {
  return {
      Class<BusinessModule, ModuleRoom>("Game.Module.Room.ModuleRoom"),
      Class<BusinessModule, DismissRoomHandler>("Game.Module.DismissRoom.DismissRoomHandler"),
      Panel<UIDismissRoom>("Game.Module.DismissRoom.UIDismissRoom", {"Room/UIDismissRoom"}),
  };
}
