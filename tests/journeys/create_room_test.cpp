#include "core/global_event.h"
#include "core/module_def.h"
#include "data/desk.h"
#include "editions/project_mgr.h"
#include "lobby/game_director.h"
#include "signed_in.h"

class CreateRoom : public SignedIn {
 protected:
  std::string Sent(int id) {
    std::string json;
    Until(
        [&] {
          for (const auto& message : servers.main.Taken())
            if (message.id == id) json = message.json;
          return !json.empty();
        },
        "a request");
    return json;
  }
  void Open() {
    Click("create");
    Seconds(0.5f);
  }
};

TEST_F(CreateRoom, RemembersTheRules) {
  Open();
  Photograph("page");
  if (!Restarted()) {
    Click("三人麻将");
    Click("自由上噶");
    Photograph("changed");
    Click("扑克");
    Photograph("poker");
    Click("麻将");
    Click("自由上噶");  // only what was played with is remembered
  }
  Click("UICreateRoom/create");
  const std::string request = Sent(3000);
  EXPECT_NE(request.npos, request.find(R"("play_rule":[210005,111])")) << request;
  EXPECT_NE(request.npos, request.find(R"("play_type":2)")) << request;
  if (!Restarted()) Restart();
}

TEST_F(CreateRoom, TellsWhatARuleMeans) {
  Open();
  const Area rule = Find("自由上噶").World();
  app.stage.pointer.Add(Pointer::Act::Press, rule.matrix(rule.box.Center()));
  Seconds(0.5f);
  Photograph("tips");
  EXPECT_TRUE(Sees("UICreateRoom/tips"));
  app.stage.pointer.Add(Pointer::Act::Release, rule.matrix(rule.box.Center()));
  Frames(2);
  EXPECT_FALSE(Sees("UICreateRoom/tips"));
  Click("UICreateRoom/create");
  EXPECT_EQ(std::string::npos, Sent(3000).find("111"));  // reading is not choosing
}

TEST_F(CreateRoom, ChangesAGuildsTable) {
  std::vector<CreateRoomData> saved;
  CreateRoomData table{
      .From = CreateRoomData::FromType::GuildQuick, .RoomTypeId = 1004, .RoomOptions = {44}, .Round = 3};
  table.CallBack = [&](const CreateRoomData& data) { saved.push_back(data); };
  ModuleManager::Instance().GetModule(ModuleDef::MODULE_CREATEROOM)->Show(table);
  Seconds(0.5f);
  Click("可以投降");
  Photograph("table");
  EXPECT_FALSE(Sees("AA付费"));  // the guild pays
  Click("UICreateRoom/save");
  EXPECT_TRUE(Sees("UIMain"));
  ASSERT_EQ(1u, saved.size());
  EXPECT_EQ((std::vector{0, 44, 50}), saved[0].RoomOptions);
  EXPECT_EQ(3, saved[0].Round);
  EXPECT_EQ(1004, saved[0].RoomTypeId);
}

TEST_F(CreateRoom, SaysWhyThereIsNone) {
  servers.main.Answer(3000, R"({"msgid":3001,"err_code":4001})");
  Open();
  Click("UICreateRoom/create");
  Sent(6043);
  Until([&] { return Sees("UINoticeTips"); }, "the reason");
  Photograph("refused");
}

TEST_F(CreateRoom, MindsThePlayTime) {
  servers.main.Push(
      R"({"m_msgId":1000,"online":4000,"rest":0,"step":0,"conf":[{"limit_time":3600,"proc_type":1,"reset_time":600},
    {"limit_time":3600,"proc_type":100,"reset_time":600}]})");
  Open();
  Until([&] { return Sees("UIAntiAddiction") || (Click("UICreateRoom/create"), false); }, "the notice");
  Photograph("real_name");
  EXPECT_TRUE(Sees("state1"));
  Click("UIAntiAddiction/BtnClose");
  DataMgr::Instance().m_MyData->age = 30;
  Seconds(6);
  Click("UICreateRoom/create");
  Seconds(0.5f);
  Photograph("rest");
  EXPECT_TRUE(Sees("clock"));
}

TEST_F(CreateRoom, JoinsByNumber) {
  Click("join");
  Seconds(0.5f);
  for (const char* key : {"1", "2", "delete", "2", "3", "4", "5", "6", "7"}) Click(std::string("UIJoinRoom/") + key);
  Photograph("keys");
  const std::string request = Sent(3002);
  EXPECT_NE(request.npos, request.find("\"desk_id\":123456")) << request;
  servers.main.Answer(3002, R"({"msgid":3003,"err_code":2})");
  Click("UIJoinRoom/delete");
  Click("UIJoinRoom/6");
  Sent(3002);
  Seconds(0.5f);
  Photograph("refused");
}

TEST_F(CreateRoom, InEveryProvince) {
  for (const ProjectNS edition : ProjectMgr::GetOpenProjects()) {
    GlobalEvent::onLogout.Invoke("");
    Remember();
    GameDirector::EnterEdition(ProjectMgr::NameOf(edition), true);
    Arrive();
    Open();
    Photograph(ProjectMgr::NameOf(edition));
    Click("UICreateRoom/create");
    Sent(3000);
  }
}
