#include "standin.h"

void AnswerLogin(StandIn& servers) {
  servers.main.Answer(5006, R"({"msgid":5007,"status":0,"server_name":"room","server_id":116,"node_id":0})");
  servers.main.Answer(6043, R"({"msgid":6044,"error_code":0})");
}
