#include "lobby/help/help.h"

#include <gtest/gtest.h>

#include "data/tables.h"
#include "editions/project_mgr.h"
#include "engine/layout.h"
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

TEST(Help, ExplainsEveryNameInReports) {
  using Names = std::map<std::string, std::map<std::string, std::string>>;  // by table and id
  HelpDataMgr& help = HelpDataMgr::Instance();
  for (const Province* edition : kProvinces) {
    const std::string province = edition->name;
    if (province == "Ningxia") continue;  // the reports of its only mahjong game don't name the hands
    SCOPED_TRACE(province);
    help.LoadHelpWhenGamesLoad();
    Choose(province);
    std::string pages;
    for (const RoomType* game : ProjectMgr::OfferedGamesOf(ROOM_TYPE::MAHJONG))
      for (const auto part : {&HelpData::datas, &HelpData::words})
        for (const HelpItemData& item : help.GetHelpData(game->id)->*part) pages += item.name;
    for (const auto& [table, names] : ReadTable<Names>(layout::folder + "Common/ScoreNames/" + province + ".json"))
      for (const auto& [id, name] : names)  // some names end with a space
        EXPECT_NE(pages.npos, pages.find(name.substr(0, name.find_last_not_of(' ') + 1))) << name;
  }
}
