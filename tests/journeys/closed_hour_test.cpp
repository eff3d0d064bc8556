#include <mutex>

#include "core/timers.h"
#include "engine/config.h"
#include "table.h"

// What clients request while all servers are closed for an hour, and afterwards. Clients don't influence each other, so
// one client plays the hour several times, with other random delays each time. This prints the table in
// docs/servers.md:
//
//   SDL_VIDEODRIVER=dummy CLIENTS=100 build/Debug/tests/journeys_test --gtest_filter='ClosedHour.*'
class ClosedHour : public TableJourney {
 protected:
  enum Service { Gateways, Messages, Accounts, Notices, OtherWeb };
  struct Part {
    const char* name;
    int begin, end;  // seconds after the servers have closed
    int step;        // seconds over which each rate is an average
  };
  static constexpr int kMinute = 60, kHour = 60 * kMinute;

  ClosedHour() {
    Debuger::EnableLog = true;
    Debuger::sink = [](Debuger::Level, const std::string& line) {
      const std::lock_guard lock(mutex_);
      for (const auto& [part, service] : {std::pair{"Link::() Connect ip", Gateways},
                                          {"SendMessage cur msgid", Messages},
                                          {"/uc/v1/", Accounts},
                                          {"/noticeguide/", Notices},
                                          {"HttpClient::() request", OtherWeb}}) {
        const bool is_web = service >= Accounts;
        if (line.find(part) == line.npos || (is_web && line.find("HttpClient::() request") == line.npos)) continue;
        return times_[service].push_back(now_);
      }
    };
    static std::minstd_rand dice;
    dice.seed(Seed());
    retry_spread = [] { return std::uniform_real_distribution(-1.0f, 1.0f)(dice); };
  }
  ~ClosedHour() { Debuger::EnableLog = false; }

  void Frame(float seconds, Canvas* canvas = nullptr) override {
    TableJourney::Frame(seconds, canvas);
    now_ = now_ + seconds;
  }
  void Pass(float until, float frame) {
    while (now_ < until) Frame(frame);
  }
  void CloseServers() {
    config::Set("main_port", "1");  // no server listens on this port
    for (const char* key : {"api_server", "activity_server", "client_info_server"})
      config::Set(key, R"("http://127.0.0.1:1")");
    servers.main.Disconnect();
  }
  static int Count(Service service, double begin, double end) {
    return static_cast<int>(std::ranges::count_if(times_[service], [=](double t) { return begin <= t && t < end; }));
  }
  // The largest rate of each service, in thousands a second, if a million clients did the same.
  static void Print(const Part& part, int clients) {
    std::printf("| %s |", part.name);
    for (const Service service : {Gateways, Messages, Accounts, Notices, OtherWeb}) {
      int most = 0;
      for (int at = part.begin; at < part.end; at += part.step)
        most = std::max(most, Count(service, at, at + part.step));
      std::printf(" %.1f |", 1000.0 * most / part.step / clients);
    }
    std::puts("");
  }

  void PlayAndPrint() {
    constexpr int kRooms = 4, kHands = 4;
    SimulateRooms(servers, {.pace = 2, .rounds = kHands, .seed = Seed()});
    times_.clear();
    now_ = 0;
    for (int room = 0; room < kRooms; ++room) {
      Open();
      for (int hand = 1; hand <= kHands; ++hand) {
        PlayHand();
        Seconds(5);
        if (hand < kHands) Click("UIRoundReport/next");
      }
      OpenFinalReport();
      Click("UIFinalReport/close");
      UntilHall();
      Seconds(10);
    }
    const int end = static_cast<int>(now_);
    Print({"while they play", 0, end, end}, 1);
    times_.clear();
  }

  static inline std::mutex mutex_;
  static inline std::map<Service, std::vector<double>> times_;
  static inline std::atomic<double> now_ = 0;
};

TEST_F(ClosedHour, DoesNotEndWithRush) {
  const char* given = std::getenv("CLIENTS");
  const int clients = given ? std::atoi(given) : 1;
  if (given) PlayAndPrint();
  std::uniform_int_distribution token_age(kMinute,
                                          2 * kHour);  // some access tokens expire while the servers are closed
  std::minstd_rand dice(Seed());
  for (int client = 0; client < clients; ++client) {
    now_ = -token_age(dice);
    Pass(0, 1);
    now_ = 0;
    CloseServers();
    Pass(kMinute, 0.1f);
    Pass(kHour, 1);
    servers.ConnectClient();
    Pass(kHour + 2 * kMinute, 0.1f);
    EXPECT_FALSE(Sees("UILoading"));
  }
  // After ten minutes, each client tries again once a minute on average.
  EXPECT_GT(clients * 75, Count(Gateways, 11 * kMinute, kHour));
  if (!given) return;
  Print({"the first 8 seconds", 0, 8, 4}, clients);
  Print({"the rest of the first minute", 8, kMinute, 13}, clients);
  Print({"until ten minutes have passed", kMinute, 10 * kMinute, 3 * kMinute}, clients);
  Print({"the rest of the hour", 11 * kMinute, kHour, 7 * kMinute}, clients);
  Print({"the two minutes after", kHour, kHour + 2 * kMinute, 20}, clients);
}
