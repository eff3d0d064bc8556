#include <gtest/gtest.h>

#include "core/wire/json.h"
#include "editions/project_mgr.h"
#include "lobby/create/options.h"
#include "lobby/create/requests.h"
#include "sdk/location.h"
#include "tests/logged.h"

static void Choose(const std::string& edition) {
  ProjectMgr::SetCurProject(edition, true);
  RoomConfigMgr::Instance().ReloadData();
}

// The page, as a player clicks on it.
class Page {
 public:
  explicit Page(int game) : options_(game) {}
  void Click(const std::string& names) {
    std::istringstream all(names);
    for (std::string name; all >> name;) {
      Option& option = *Find(name);
      option.IsSelected = !option.IsSelected;
      options_.UpdateOption(option);
    }
  }
  Option* Find(const std::string& name) const {
    for (const RoomCell& cell : options_.Cells())
      for (const auto& line : cell.Options)
        for (Option* option : line)
          if (option->Rule().CreateRoomShowName == name) return option;
    throw std::runtime_error("there is no option " + name);
  }
  // What counts; then, behind bars, what is hidden, gone or grey.
  std::string Now() const {
    std::string usable, rest;
    for (const RoomCell& cell : options_.Cells())
      for (const auto& line : cell.Options)
        for (const Option* option : line) {
          const std::string& name = option->Rule().CreateRoomShowName;
          if (cell.Title == "局数" || cell.Title == "连开" || cell.Title == "付费" || cell.Title == "托管") continue;
          if (option->IsUsable()) usable += name + " ";
          if (option->IsVisible == Visible::InVisible) rest += "|" + name;
          if (option->IsVisible == Visible::Gone) rest += "-" + name;
          if (!option->IsEnable) rest += "~" + name;
        }
    return usable + rest;
  }
  CreateRoomMsgReq Request(const Guild& guild = {}) const {
    return GetCreateRoomMsgReq(options_.RoomTypeId, options_.SelectedRuleOptions(), guild);
  }
  OptionsHelper& options() { return options_; }

 private:
  OptionsHelper options_;
};

TEST(CreateRoom, OptionsMoveEachOther) {
  const struct {
    const char* edition;
    int game;
    const char *clicks, *now;
  } cases[] = {
      {"Hainan", 1004, "黑桃3和K 方块4先出", "大王和黑桃A 方块4先出 -黑桃3和K"},
      {"Hainan", 1004, "方块4先出 黑桃2和K 方块4先出", "黑桃2和K "},
      {"Guangdong", 10, "", "4人 -双鬼"},
      {"Guangdong", 10, "翻鬼 双鬼", "4人 翻鬼 双鬼 "},
      {"Guangdong", 10, "翻鬼 双鬼 红中做鬼 翻鬼", "4人 翻鬼 "},
      {"Guangdong", 17, "红中做鬼 补红中", "4人 补红中 |红中做鬼-双鬼"},
      {"Guangxi", 56, "大转鬼 白板做鬼", "4人 白板做鬼 ~小转鬼~大转鬼"},
      {"Guangxi", 56, "白板做鬼 红中做鬼", "4人 红中做鬼 ~小转鬼~大转鬼"},
      {"Guangxi", 56, "白板做鬼 白板做鬼 小转鬼", "4人 小转鬼 "},
      {"Shanxi", 20, "任意三张", "4人 换三张 任意三张 |任意四张"},
      {"Shanxi", 20, "任意三张 换四张", "4人 换四张 |任意三张"},
      {"Shanxi", 1001, "48张牌 4人", "4人 ~51张牌~48张牌"},
      {"Shanxi", 1001, "48张牌 4人 3人", "3人 51张牌 "},
      {"Neimeng", 205, "", "4人 1分 ~吃算口~碰杠算口"},
      {"Neimeng", 205, "一口香", "4人 1分 一口香 碰杠算口 "},
      {"Neimeng", 205, "一口香 一口香", "4人 1分 ~吃算口~碰杠算口"},
  };
  for (const auto& c : cases) {
    Choose(c.edition);
    Page page(c.game);
    page.Click(c.clicks);
    EXPECT_EQ(c.now, page.Now()) << c.edition << c.game << " " << c.clicks;
  }
}

TEST(CreateRoom, RequestsAreWhatTheServersExpect) {
  AMapInterface::Located("海口市,20.1,110.2");
  const struct {
    const char* edition;
    int game;
    const char *clicks, *desk;
  } cases[] = {
      {"Hainan", 0, "AA付费 自由上噶",
       R"(2,"round_unit":1,"room_source":1,"pment":2,"extra":"{\"m_equipmentType\":1,\"maxFanshu\":0}","robot_num":0,"players":4,"play_rule":[210005,2,111],"play_type":0,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Guangdong", 12, "大赢家付费 翻鬼 双鬼 2人",
       R"(8,"round_unit":1,"room_source":1,"pment":8,"extra":"{\"m_cardValue\":0}","robot_num":0,"players":2,"play_rule":[210099,502,28,5],"play_type":12,"forbid_same_ip":0,"m_winnerRoom":1})"},
      {"Hunan", 0, "3人 AA付费",
       R"(2,"round_unit":1,"room_source":1,"pment":2,"extra":"{\"clientAppId\":10001,\"teamName\":\"\",\"special_array\":null}","robot_num":0,"players":3,"play_rule":[210005,11,3008,84],"play_type":2,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Fujian", 57, "2人 1课 连开两把",
       R"(4,"round_unit":6,"room_source":1,"pment":1,"extra":"{\"m_gps\":\"海口市,20.1,110.2\",\"m_posLat\":\"20.1\",\"m_posLon\":\"110.2\",\"m_baseScore\":0}","robot_num":0,"players":2,"play_rule":[90,134,210002,20,77,300000,109],"play_type":58,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Yunnan", 202, "3人",
       R"(4,"round_unit":1,"room_source":1,"pment":1,"extra":"{\"m_locateInfo\":\"海口市,20.1,110.2\",\"m_gps\":\"海口市,20.1,110.2\",\"m_posLat\":\"20.1\",\"m_posLon\":\"110.2\",\"m_baseScore\":0,\"m_cardValue\":[]}","robot_num":0,"players":3,"play_rule":[210005],"play_type":206,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Yunnan", 300, "AA付费",
       R"(4,"round_unit":1,"room_source":1,"pment":2,"extra":"{\"m_locateInfo\":\"海口市,20.1,110.2\",\"m_gps\":\"海口市,20.1,110.2\",\"m_posLat\":\"20.1\",\"m_posLon\":\"110.2\",\"m_baseScore\":0,\"m_cardValue\":[]}","robot_num":0,"players":4,"play_rule":[210005,91,153,158],"play_type":300,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Guangxi", 52, "3人 同IP禁入",
       R"(8,"round_unit":1,"room_source":1,"pment":1,"extra":"{\"m_cardValue\":0,\"m_location\":\"20.1,110.2\"}","robot_num":0,"players":3,"play_rule":[210099,128,99],"play_type":52,"forbid_same_ip":1,"m_winnerRoom":0})"},
      {"Guizhou", 12, "2人 AA付费",
       R"(8,"round_unit":1,"room_source":1,"pment":2,"extra":"{\"m_posLat\":\"20.1\",\"m_posLon\":\"110.2\"}","robot_num":0,"players":2,"play_rule":[50001,210099,32,260],"play_type":25,"forbid_same_ip":1,"m_winnerRoom":0})"},
      {"Shanxi", 6, "16局 需要准备",
       R"(16,"round_unit":1,"room_source":1,"pment":1,"extra":"{\"needready\":1}","robot_num":0,"players":4,"play_rule":[210099,52,2001,-1,4],"play_type":6,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Shanxi", 1000, "叫分",
       R"(10,"round_unit":1,"room_source":1,"pment":1,"extra":"{\"needready\":0}","robot_num":0,"players":3,"play_rule":[11,210099,-1],"play_type":1000,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Neimeng", 216, "一口香 2分 4圈", R"(4,"round_unit":2,"room_source":1,"pment":1,"extra":"{\"needready\":0,\"m_robotNum\":0,\"m_cardValue\":[],\"m_teamID\":0,\"team_id\":0,\"m_useTeamCard\":0,\"m_teamName\":\"\"}","robot_num":0,"players":2,"play_rule":[4,17,65],"play_type":216,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Gansu", 5, "4局 5分 需要准备",
       R"(4,"round_unit":1,"room_source":1,"pment":1,"extra":"{\"needready\":1, \"gps\":\",20.1,110.2\"}","robot_num":0,"players":4,"play_rule":[55,2001,-1,4],"play_type":5,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Gansu", 5, "100锅 需要准备",
       R"(100,"round_unit":3,"room_source":1,"pment":1,"extra":"{\"needready\":1, \"gps\":\",20.1,110.2\"}","robot_num":0,"players":4,"play_rule":[51,2001,-1,4],"play_type":5,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Ningxia", 19, "AA付费",
       R"(8,"round_unit":1,"room_source":1,"pment":2,"extra":"","robot_num":0,"players":2,"play_rule":[],"play_type":19,"forbid_same_ip":0,"m_winnerRoom":0})"},
      {"Anhui", 15, "3人 AA付费",
       R"(2,"round_unit":1,"room_source":1,"pment":2,"extra":"{\"m_cardValue\":[],\"m_location\":\"20.1,110.2\"}","robot_num":0,"players":3,"play_rule":[210099,1502],"play_type":15,"forbid_same_ip":0,"m_winnerRoom":0})"},
  };
  for (const auto& c : cases) {
    Choose(c.edition);
    Page page(c.game);
    page.Click(c.clicks);
    const std::string desk = ToJson(*page.Request().desk);
    EXPECT_EQ(c.desk, desk.substr(desk.find("\"round_num\"") + 12)) << c.edition << c.game;
  }
}

TEST(CreateRoom, GuildsPayAndRemember) {
  CreateRoomData::GuildInfo info;
  info.GuildId = 9, info.GuildName = "a\"b", info.From = 3;
  Choose("Neimeng");
  EXPECT_EQ(4, Page(205).Request(info).desk->pment);
  EXPECT_NE(std::string::npos, Page(205).Request(info).desk->extra->find(R"("m_teamName":"a\"b")"));
  info.CType = 1;
  EXPECT_EQ(7, Page(205).Request(info).desk->pment);
  info.RoomMode = 1;
  EXPECT_EQ(1, Page(205).Request(info).desk->pment);

  info.RoomMode = 0, info.FromType = CreateRoomData::FromType::GuildQuick;
  Choose("Fujian");
  EXPECT_EQ((std::vector{5, 92}), *GetCreateRoomMsgReq(0, {90, 5}, 1, info).desk->play_rule);
  Choose("Yunnan");
  EXPECT_EQ(2, GetCreateRoomMsgReq(202, {}, 8, info).desk->round_num);
  Choose("Gansu");
  const DeskMsg desk = *GetCreateRoomMsgReq(5, {2001}, 4, info).desk;  // four rounds, and no hundred pots
  EXPECT_EQ(4, desk.round_num);
  EXPECT_EQ(1, desk.round_unit);
  EXPECT_EQ(R"({"needready":1})", desk.extra);
  EXPECT_EQ(0, desk.m_difen);
  Page page(5);
  page.Click("5分");
  EXPECT_EQ(5, page.Request().desk->m_difen);
}

TEST(CreateRoom, RulesThatUndoEachOtherComeToRest) {
  Choose("Gansu");
  std::vector<RoomShowOption>& layout = RoomConfigMgr::Instance().getRuleTypeShowByRoomTypeId(5)->options;
  const auto named = [&](const char* name) {
    return std::ranges::find(layout, name, [](const auto& option) { return option.RuleOption->name; });
  };
  named("红中赖子")->visibles = {named("带鱼子")->showId};
  named("带鱼子")->invisibles = {named("红中赖子")->showId};
  Logged logged;
  Page(5).Click("带鱼子 红中赖子");
  EXPECT_TRUE(logged.Has("undo each other"));
}
