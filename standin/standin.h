#pragma once
#include "game_server.h"
#include "web.h"

// Everything that the client talks to, with answers that let a player in. Each service has a file of its own, in which
// its replies stand.
struct StandIn {
  explicit StandIn(int main_port = 0, int plugin_port = 0, int web_port = 0);  // 0: a free one
  void PointClientHere() const;  // for tests: changes the settings of this process

  GameServer main, plugin;
  WebServices web;
};

void AnswerLogin(StandIn& servers);
void AnswerAccounts(StandIn& servers);
void AnswerHall(StandIn& servers);
