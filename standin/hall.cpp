#include "engine/files.h"
#include "standin.h"

// What the hall shows beside its own buttons. The pictures are the client's.

static std::string OfferPicture(StandIn& servers, const std::string& path) {
  const std::string address = "/pictures/" + path.substr(path.rfind('/') + 1);
  servers.web.Offer(address, files::Read("assets/Hainan/SpriteAtlas/" + path));
  return servers.web.url() + address;
}

void AnswerHall(StandIn& servers) {
  servers.web.Answer("/tbhy-activity/noticeguide/get", R"({"code":0,"guides":[]})");
  const auto picture = [&](const char* path) { return '"' + OfferPicture(servers, path) + '"'; };
  const std::string again =
      R"([{"name":"玩法说明","weight":1,"opentype":1,"openval":"开局前请先确认规则。","sval":)" +
      picture("UI_Common/medal_2.png") +
      R"(},{"name":"小提示","weight":2,"opentype":4,"openval":"点一下手牌，就能看到打出后听什么。","sval":)" +
      picture("UI_Common/medal_3.png") + "}]";
  servers.web.Answer(
      "/hall/v1/config/get",
      R"({"errCode":0,"data":{"menu":[{"name":"设置","weight":90},{"name":"客服","weight":80},{"name":"反馈","weight":70},
        {"name":"绿色游戏","weight":60},{"name":"活动","weight":50},{"name":"实名认证","weight":40}],"sidebar":[{"id":1,"opentype":1,"openval":"每天签到都有礼物，连续七天还有大礼盒！","isgif":1,"gifpng":)" +
          picture("Motion/hall_gift.png") +
          R"(},{"id":2,"opentype":4,"openval":"花灯高照，祝您手气红火！","isgif":1,"gifpng":)" +
          picture("Motion/hall_lantern.png") +
          R"(}],"spread":[],"module":[{"name":"公告","weight":50,"opentype":1,"openval":"欢迎来到蓝湾乐游！","sval":)" +
          picture("UI_Common/medal_1.png") +
          R"(},{"name":"健康提示","weight":40,"opentype":4,"openval":"合理安排时间，享受健康生活。","sval":)" +
          picture("UI_Common/ready.png") +
          R"(},{"name":"公众号","weight":30,"opentype":10,"openval":"蓝湾乐游","sval":)" +
          picture("UI_Common/emblem.png") +
          R"(},{"name":"红包赛","weight":25,"opentype":5,"openval":"match_room","sval":)" +
          picture("UI_Match/red_packet.png") + R"(},{"name":"更多","weight":20,"isCollection":1,"sval":)" + again +
          "}]}}");
}
