#include "lobby/help/help.h"

#include <gtest/gtest.h>

#include "editions/project_mgr.h"
#include "tests/edition.h"

TEST(Help, ExistsForEveryOfferedGame) {
  HelpDataMgr& help = HelpDataMgr::Instance();
  for (const Province* edition : kProvinces) {
    SCOPED_TRACE(edition->name);
    help.LoadHelpWhenGamesLoad();  // makes Choose load the help texts of the new province
    Choose(edition->name);
    for (const RoomPlayType& family : RoomConfigMgr::Instance().getRoomPlayTypes())
      for (const RoomType* game : ProjectMgr::OfferedGamesOf(family.id))
        EXPECT_TRUE(help.GetHelpData(game->id)) << game->id;
  }
}
