#include "standin.h"

void AnswerLogin(StandIn& servers) {
  servers.main.Answer(5006, R"({"msgid":5007,"status":0,"server_name":"room","server_id":116,"node_id":0})");
  servers.main.Answer(
      3000,
      R"({"msgid":3001,"err_code":0,"desk_id":123456,"room_server_name":"room","room_server_id":116,"room_node_id":3})");
  servers.main.Answer(3002,
                      R"({"msgid":3003,"err_code":0,"room_server_name":"room","room_server_id":116,"room_node_id":3})");
  servers.main.Answer(6043, R"({"msgid":6044,"error_code":0})");
}
