#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "net/link.h"

struct SimulatedServers;

// The processes of a journey with several clients: one for each client, and one for the simulated servers. They share
// one clock: nobody begins a frame before all others have finished the last one. Each client runs the whole journey, so
// that the journey can decide step by step which of them acts.
class Group {
 public:
  // Starts the other processes. `prepare` is called in that of the servers.
  Group(int clients, const std::function<void(SimulatedServers&)>& prepare);
  ~Group();  // ends this process, unless it is the one that the test program has started
  Group(const Group&) = delete;

  static inline Group* now = nullptr;  // null: one client shares its process with the servers

  int client() const { return client_; }  // the client in this process; 0 is the one that the test program has started
  int clients() const { return static_cast<int>(said_.size()); }
  void ConnectClient() const;  // changes the settings of this process
  void EndFrame(float seconds);
  // Runs the function in the servers' process, at the end of this frame.
  void RunOnServers(void (*run)(SimulatedServers&, int gid), int gid);

  // What a client says reaches all clients at the end of its frame. Each client can say one thing until Listen().
  void Say(const std::string& word) { word_ = word; }
  const std::string& Said(int client) const { return said_.at(client); }  // empty: nothing yet
  void Listen() { said_.assign(said_.size(), ""); }

 private:
  int client_ = 0;
  Fd to_servers_;
  std::string settings_, word_;
  std::optional<std::pair<uintptr_t, int>> run_;  // the function for the servers, and its argument
  std::vector<std::string> said_;
  std::vector<int> children_;  // process ids; only in the first client
};
