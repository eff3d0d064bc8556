#include "lobby/help/help.h"

#include <gtest/gtest.h>

#include "editions/project_mgr.h"

TEST(Help, IsThereForEveryGameThatCanBeOpened) {
  HelpDataMgr& help = HelpDataMgr::Instance();
  for (const Province* edition : kProvinces) {
    SCOPED_TRACE(edition->name);
    help.ReadWithGames();
    ProjectMgr::SetCurProject(edition->name);
    RoomConfigMgr::Instance().ReloadData();
    for (const RoomPlayType& family : RoomConfigMgr::Instance().getRoomPlayTypes())
      for (const int game : family.roomTypes) EXPECT_TRUE(help.GetHelpData(game)) << game;
  }
  RoomConfigMgr::LoadConfigListener = {};
  ProjectMgr::SetCurProject("Hainan");
}
