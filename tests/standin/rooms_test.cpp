#include <gtest/gtest.h>

#include <chrono>
#include <set>

#include "core/wire/json.h"
#include "net/socket.h"
#include "room/messages.h"
#include "standin/standin.h"

struct Login : RequestHallMsgBase<5006> {};
struct LoginReply : BaseResponse {
  int status = 0;
  FIELDS(LoginReply, status)
};
struct CreateRoom : RequestHallMsgBase<3000> {
  struct Desk {
    int play_type = 5, players = 4, round_num = 2;
    std::vector<int> play_rule;
    FIELDS(Desk, play_type, players, round_num, play_rule)
  } desk;
  FIELDS(CreateRoom, desk)
};
struct Ready : RoomMsgBase<36> {};
struct Bet : RoomMsgBase<73> {
  int m_flag = 4;
  FIELDS(Bet, m_flag)
};
template <int id>
struct Decision : RoomMsgBase<id> {
  int m_type = 0;
  std::vector<std::vector<int>> m_think;
  FIELDS(Decision, m_type, m_think)
};

// Sits down as the client does, plays by what the messages say, and keeps its own account of its hand.
class Rooms : public testing::TestWithParam<int>, public Object, public ISocketStateDelegate {
 protected:
  using Tile = std::vector<int>;

  Rooms() {
    session = [this] {
      return Session{.main = {"127.0.0.1", servers.main.port()},
                     .app_id = GetParam(),
                     .gid = 7,
                     .user_id = 1008623,
                     .room_server_name = "room"};
    };
    vela.AddDelegate(*this);
    vela.RegisterMsgLinster(5007, *this, &Rooms::OnLogin);
    vela.RegisterMsgLinster(6062, *this, &Rooms::OnRoom);
    vela.CreateConnect();
  }
  void OnSocketConnect() override {}
  void OnSocketConnectFail() override {}
  void OnSocketLoginSuccess() override { vela.SendMessage(Login()); }
  void OnLogin(const LoginReply& reply) {
    if (reply.status) return vela.SendMessage(ReconnectMsg());
    CreateRoom request;
    request.desk.play_rule = {3, 20, 21};
    vela.SendMessage(request);
  }

  void OnRoom(const RoomTrainResponse& message) {
    const Value body = Value::Checked(message.content);
    ++heard[message.send_msg_id];
    switch (message.send_msg_id) {
      case 30: seat = body["m_pos"].Int(); return;
      case 35: EXPECT_EQ(hand, ToHand(body["m_myCard"])); return;
      case 50: hand = ToHand(body["m_myCard"]); return;
      case 51: return body["m_pos"].Int() == seat ? OnTurn(body) : void();
      case 53: return body["m_pos"].Int() == seat ? OnPlayed(body["m_type"].Int(), ToTiles(body["m_think"])) : void();
      case 54: return Decide<55>(body["m_think"][0]);
      case 56: return body["m_pos"].Int() == seat ? OnClaimed(body) : void();
      case 60: EXPECT_EQ(0, Sum(body["m_score"])); return body["m_end"].Int() ? void() : vela.SendMessage(Ready());
      case 72: return vela.SendMessage(Bet());
      case 80: EXPECT_EQ(0, Sum(body["m_gold"])); over = true;
    }
  }
  static std::vector<Tile> ToTiles(Value tiles) { return tiles.List(ListOf<ToInt>); }
  static std::multiset<Tile> ToHand(Value tiles) {
    const auto list = ToTiles(tiles);
    return {list.begin(), list.end()};
  }
  static int Sum(Value numbers) {
    int sum = 0;
    for (const int number : numbers.List(ToInt)) sum += number;
    return sum;
  }

  template <int id>
  void Decide(Value think) {
    vela.SendMessage(Decision<id>{.m_type = think[0].Int(), .m_think = ToTiles(think[1])});
  }
  void OnTurn(Value body) {
    const Tile drawn{body["m_color"].Int(), body["m_number"].Int()};
    if (!body["m_flag"].Int()) hand.insert(drawn);
    if (++turns % 4 == 2) return void(cut = true);
    const auto offers = body["m_think"].List([](Value think) { return think; });
    if (!offers.empty()) return Decide<52>(offers[0]);
    vela.SendMessage(Decision<52>{.m_type = 1, .m_think = {drawn[0] ? drawn : *hand.begin()}});
  }
  void OnPlayed(int type, const std::vector<Tile>& tiles) {
    for (int count = type == 7 ? 4 : 1; count; --count) Lose(tiles.at(0));
  }
  void OnClaimed(Value body) {
    const int type = body["m_think"][0].Int();
    const auto tiles = ToTiles(body["m_think"][1]);
    if (type == 6) Lose(tiles[0]), Lose(tiles[1]);
    for (int count = type == 5 ? 2 : type == 8 ? 3 : 0; count; --count) Lose(tiles[0]);
  }
  void Lose(const Tile& tile) {
    const auto found = hand.find(tile);
    ASSERT_NE(hand.end(), found);
    hand.erase(found);
  }

  StandIn servers;
  XSocket vela{"main", VelaSocket};
  int seat = 0, turns = 0;
  std::multiset<Tile> hand;
  std::map<int, int> heard;
  bool cut = false, over = false;
};

TEST_P(Rooms, PlayToTheirEndThroughCutLines) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  while (!over && std::chrono::steady_clock::now() < limit) {
    vela.Update(0);
    if (!std::exchange(cut, false)) continue;
    servers.main.Cut();
    vela.CreateConnect();
  }
  EXPECT_TRUE(over);
  for (const int id : {30, 31, 35, 41, 50, 51, 53, 60, 72, 80}) EXPECT_GT(heard[id], 0) << id;
}
INSTANTIATE_TEST_SUITE_P(Province, Rooms, testing::Values(13001, 23001));
