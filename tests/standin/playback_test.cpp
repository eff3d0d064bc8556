#include "standin/playback.h"

#include <SDL_timer.h>
#include <gtest/gtest.h>

#include "tests/logged.h"

// Plays back a log for a client that sends only what the test tells it to.
class Playbacks : public testing::Test {
 protected:
  void SignIn() {
    Advance(0.1f);
    client_.QueuePacket(PackPacket(Packet::SHAKE, JsonToMessagePack(R"({"user":{"gid":7}})")));
  }
  void Send(const std::string& json) {
    client_.QueuePacket(PackData(Packet::REQUEST, 0, "hall", JsonToMessagePack(json)));
  }
  // Returns the messages that arrive meanwhile, each with the id of the server that has sent it.
  std::string Advance(float seconds) {
    constexpr float kStep = 0.1f;
    for (; seconds > 0; seconds -= kStep) {
      if (!is_stopped) client_.QueuePacket(PackPacket(Packet::HEART_BEAK));
      client_.SendAsMuchAsPossible();
      playback_.Advance(kStep);
      servers_.Advance(kStep);
    }
    SDL_Delay(100);  // the client receives in another thread
    std::string received;
    while (const auto packet = client_.Receive())
      if (packet->m_PkgType == Packet::DATA)
        received += Fill("{0}{1} ", ToJson(Value::Checked(packet->m_Body)), packet->m_serverId);
    return received;
  }

  const Logged logged;
  bool is_stopped = false;  // by a debugger

 private:
  SimulatedServers servers_;
  // As in a phone's file. The recorded client sent a request shortly before midnight.
  Playback playback_{servers_, R"([I]23:59:57.100 HttpClient::() reply 1 https://api.example.com/x: 200 250000 bytes
[E]23:59:58.000 VelaSocket::() <color=blue>SendMessage cur msgid = 3002</color>
{"desk_id":5,"msgid":3002}
[E]23:59:59.500 VelaSocket::() <color=green>receiveMessage msgid = 3003</color>
{"msgid":3003,"m_gps":"***","m_extra":"{\"m_posLat\":\"***\"}","m_token":"***"}
[I]00:00:00.100 VelaSocket::() push from server 102
[E]00:00:00.100 VelaSocket::() <color=green>receiveMessage msgid = update</color>
{"msgid":0,"m_msgId":"update"}
[E]00:00:02.000 VelaSocket::() <color=green>receiveMessage msgid = 3003</color>
{"msgid":30)"};
  Link client_{{"127.0.0.1", servers_.main.port()}, main_packets, 0};
};

constexpr const char* kReplyAndPush =
    R"({"msgid":3003,"m_gps":"","m_extra":"{\"m_posLat\":\"\"}","m_token":"0"}0 {"msgid":0,"m_msgId":"update"}102 )";

TEST_F(Playbacks, SendMessagesAfterTheirRequests) {
  SignIn();
  EXPECT_EQ("", Advance(1));
  Send(R"({"desk_id":6,"msgid":3002})");
  EXPECT_EQ("", Advance(1.1f));
  EXPECT_EQ(kReplyAndPush, Advance(0.7f));
  EXPECT_TRUE(logged.Has("request 3002 is {\"desk_id\":6,\"msgid\":3002}\nand was {\"desk_id\":5,\"msgid\":3002}"));
  Send(R"({"msgid":3004})");
  Advance(0.2f);
  EXPECT_TRUE(logged.Has(R"(the log has no request 3004 {"msgid":3004})"));
}

TEST_F(Playbacks, GoOnWithoutRequestUnlessClientIsStopped) {
  SignIn();
  EXPECT_EQ("", Advance(1));
  is_stopped = true;
  EXPECT_EQ("", Advance(60));
  is_stopped = false;
  EXPECT_EQ(kReplyAndPush, Advance(4));
  EXPECT_TRUE(logged.Has("goes on without request 3002"));
}
