#include "sdk/crash_report.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/files.h"

using Json = nlohmann::json;

class CrashReports : public testing::Test {
 protected:
  CrashReports() { std::filesystem::remove_all(logs); }
  void Keep(const char* file, const std::string& text) { files::Save(logs / file, text); }
  Json SentEvent() {
    const std::string envelope = CrashAsEnvelope(FindLastCrash(logs).value());
    return Json::parse(envelope.substr(envelope.rfind('\n') + 1));
  }
  const std::filesystem::path logs = files::WritableFolder() + "/crashed";
};

TEST_F(CrashReports, HaveStackAndLastLinesWithoutNames) {
  Keep("2027_01_02T20_15_00_001.log",
       "[I]20:15:00.100 Startup::() com.lanwan.leyou 1.2 (77) on vivo Y33, Android 12\n");
  Keep("2027_01_02T20_15_00_002.log", "[1]" + std::string(1'000'000, 'x') + R"(
[E]20:40:00.100 VelaSocket::() <color=green>receiveMessage msgid = 3018</color>
{"nick_name":"老林","msgid":3018}
[E]20:40:00.200 Toast::() 老林邀请您
[I]20:40:00.300 HttpClient::() reply 7 https://api.example.com/uc/v1/token: 200 {"nickName":"老林"}
the client has crashed: signal 11, player 1007
    /data/app/liblanwan.so 0x1a2b 00112233445566778899aabbccddeeff00112233
    /system/lib64/libc.so 0x10 ffeeddccbbaa99887766554433221100
    /data/app/liblanwan.so 0x3c 00112233445566778899aabbccddeeff00112233
)");
  const Json event = SentEvent();
  EXPECT_EQ("com.lanwan.leyou@1.2+77", event["release"]);
  EXPECT_EQ("vivo Y33, Android 12", event["tags"]["device"]);
  EXPECT_EQ("1007", event["user"]["id"]);
  EXPECT_EQ("signal 11", event["exception"]["values"][0]["type"]);
  EXPECT_EQ("liblanwan.so 0x1a2b", event["exception"]["values"][0]["value"]);  // separates it from other crashes
  const Json& frames = event["exception"]["values"][0]["stacktrace"]["frames"];
  ASSERT_EQ(3u, frames.size());
  EXPECT_EQ("0x100001a2b", frames[2]["instruction_addr"]);  // the innermost call
  EXPECT_EQ("0x200000010", frames[1]["instruction_addr"]);
  const Json& images = event["debug_meta"]["images"];
  ASSERT_EQ(2u, images.size());
  EXPECT_EQ("33221100-5544-7766-8899-aabbccddeeff", images[0]["debug_id"]);
  EXPECT_EQ(2u, event["extra"]["log"].size());
  EXPECT_EQ(std::string::npos, event.dump().find("老林"));
}

TEST_F(CrashReports, IncludeJavaAndFailedStartsButNoUsualEnd) {
  Keep("2027_01_01T10_00_00_001.log",
       "[E]10:00:00.100 Startup::() the client has crashed: it can't start: no display\n");
  EXPECT_EQ("it can't start: no display", SentEvent()["exception"]["values"][0]["type"]);
  Keep("2027_01_01T11_00_00_001.log",
       "[E]11:00:00.100 Java::() the client has crashed: java.lang.Error: x\n\tat "
       "com.lanwan.leyou.Main.a(Main.java:1)\n");
  EXPECT_NE(std::string::npos, SentEvent()["exception"]["values"][0]["value"].get<std::string>().find("Main.java:1"));
  Keep("2027_01_01T12_00_00_001.log",
       "[I]12:00:00.100 Startup::() com.lanwan.leyou 1.2 (77) on vivo Y33, Android 12\n");
  EXPECT_FALSE(FindLastCrash(logs));
}
