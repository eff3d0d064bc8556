#include "group.h"

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/config.h"
#include "engine/guard.h"
#include "player.h"
#include "tests/album.h"
#include "tests/logged.h"

using Json = nlohmann::json;

static void Send(const Fd& to, const Json& message) {
  const std::string text = message.dump();
  send(to, text.data(), text.size(), MSG_NOSIGNAL);
}

static Json Receive(const Fd& from) {  // null: the other process has ended
  std::string text(1 << 16, '\0');
  const ssize_t size = recv(from, text.data(), text.size(), 0);
  return size > 0 ? Json::parse(text.substr(0, size)) : Json();
}

// Runs the servers until a client has ended.
static void Serve(const std::vector<Fd>& clients, const std::function<void(SimulatedServers&)>& prepare) {
  double passed = 0;
  SetClock([&] { return passed; });
  bool failed = false;
  on_error = [&, report = on_error](const std::string& line) {
    report(line);
    failed = true;
  };
  SimulatedServers servers;
  prepare(servers);
  for (const Fd& client : clients) Send(client, servers.Settings());
  while (true) {
    Json said = Json::array();
    {
      const std::lock_guard later(servers.web.reply_lock);
      float seconds = 0;
      for (const Fd& client : clients) {
        const Json frame = Receive(client);
        if (frame.is_null()) {
          if (failed) PrintKept();
          _exit(failed);
        }
        seconds = frame["seconds"];
        said.push_back(frame["word"]);
        // The processes are forks of one program, so a function has the same address in all of them.
        if (const uintptr_t run = frame["run"])
          reinterpret_cast<void (*)(SimulatedServers&, int)>(run)(servers, frame["gid"]);
      }
      servers.Advance(seconds);
      passed += seconds;
    }
    UntilOtherThreadsSleep();
    for (const Fd& client : clients) Send(client, said);
  }
}

Group::Group(int clients, const std::function<void(SimulatedServers&)>& prepare) : said_(clients) {
  std::vector<Fd> ends, others;  // the clients' ends of the connections, and the servers' ends
  for (int i = 0; i < clients; ++i) {
    int pair[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, pair)) throw std::runtime_error("no connection");
    ends.emplace_back(pair[0]);
    others.emplace_back(pair[1]);
  }
  std::fflush(nullptr);  // otherwise, each process would print what is still in the buffers
  const auto starts = [&] {
    const int child = fork();
    if (child) children_.push_back(child);
    return !child;
  };
  if (starts()) {
    ends.clear();
    Serve(others, prepare);
  }
  others.clear();
  for (int i = 1; i < clients && !client_; ++i)
    if (starts()) client_ = i;
  if (client_) {
    children_.clear();
    const char* folder = std::getenv("JOURNEYS");
    setenv("JOURNEYS", Fill("{0}/client{1}", folder ? folder : "build/journeys", client_ + 1).c_str(), true);
  }
  to_servers_ = std::move(ends[client_]);
  ends.clear();
  settings_ = Receive(to_servers_).dump();
  now = this;
}

Group::~Group() {
  now = nullptr;
  to_servers_ = {};
  const bool failed = testing::Test::HasFailure() || std::uncaught_exceptions();
  if (client_) {
    if (failed) PrintKept();
    std::fflush(nullptr);
    _exit(failed);
  }
  for (const int child : children_) {
    int status = 0;
    waitpid(child, &status, 0);
    if (status) ADD_FAILURE() << "see above: another process of this journey";
  }
}

void Group::ConnectClient() const {
  const Json settings = Json::parse(settings_);
  for (const auto& [key, value] : settings.items()) config::Set(key, value.dump());
}

void Group::EndFrame(float seconds) {
  Json frame{{"seconds", seconds}, {"word", std::exchange(word_, "")}, {"run", 0}, {"gid", 0}};
  if (run_) std::tie(frame["run"], frame["gid"]) = *std::exchange(run_, {});
  Send(to_servers_, frame);
  const Json said = Receive(to_servers_);
  if (said.is_null()) throw std::runtime_error("another process of this journey has ended");
  for (size_t client = 0; client < said.size(); ++client)
    if (said[client] != "") said_[client] = said[client];
}

void Group::RunOnServers(void (*run)(SimulatedServers&, int), int gid) {
  run_ = std::pair(reinterpret_cast<uintptr_t>(run), gid);
}
