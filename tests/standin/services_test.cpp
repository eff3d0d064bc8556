#include <gtest/gtest.h>

#include "engine/stage.h"
#include "net/http/http_client.h"
#include "net/session.h"
#include "standin/standin.h"

class Services : public testing::Test {
 protected:
  using Json = nlohmann::json;

  Services() {
    session = [this] { return Session{.signed_in = true, .gid = gid}; };
  }
  ~Services() {
    session = [] { return Session(); };
  }
  Json Post(const std::string& path, const std::string& question) {
    return Answer([&](auto answered, auto failed) {
      HttpClient::Instance().SentPostHaveHeadAsync(stage.top, servers.web.url() + path, answered, question, failed);
    });
  }
  Json Get(const std::string& path, const HttpClient::Params& query) {
    return Answer([&](auto answered, auto failed) {
      HttpClient::Instance().GetWithHeadAsync(stage.top, servers.web.url() + path, answered, failed, query);
    });
  }
  int SignIn(const char* phone) {
    return Get("/uc/v1/loginonly/phone", {{"mobilePhone", phone}, {"captcha", "123456"}})["data"]["gid"];
  }

  StandIn servers;
  Stage stage;
  int gid = 7;

 private:
  template <class Ask>
  Json Answer(Ask ask) {
    std::string told;
    ask([&](const HttpReply& reply) { told = reply.text; }, [&] { told = "null"; });
    while (told.empty()) {
      stage.Frame(0);
      std::this_thread::yield();
    }
    return Json::parse(told);
  }
};

TEST_F(Services, APhoneThatWasOnlyCheckedIsNotBound) {
  Post("/ump/v1/client/user/bind/verify", R"({"telphone":"13800138000"})");
  EXPECT_EQ(R"({"data":{"bind":false},"errCode":2000})", Post("/ump/v1/client/user/bind/check", "{}").dump());
}

TEST_F(Services, APhoneThatWasGivenUpOpensAnotherAccount) {
  gid = SignIn("13800138000");
  EXPECT_EQ(gid, SignIn("13800138000"));
  Post("/ump/v1/client/user/rebind", R"({"telphone":"13900139000","code":"123456"})");
  EXPECT_EQ(gid, SignIn("13900139000"));
  EXPECT_NE(gid, SignIn("13800138000"));
}
