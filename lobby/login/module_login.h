#pragma once
#include "core/module.h"
#include "net/socket.h"

enum class LOGIN_TYPE : int {
  NONE,
  WX_LOGIN,
  MSG_LOGIN,
  CUSTOM_LOGIN,
  GC_LOGIN,
  VIVO_LOGIN,  // from here on the phone maker's account, asked for again at every start
  HUAWEI_LOGIN,
  OPPO_LOGIN
};

struct LoginResponse : BaseResponse {  // 5007
  int status = 0;                      // 2 and more: the player belongs to a game that still runs
  std::string server_name;
  int server_id = 0, node_id = 0;
  FIELDS(LoginResponse, status, server_name, server_id, node_id)
};

// The way from the login page to the hall, and back there when the connection was lost.
class ModuleLogin : public BusinessModule, public ISocketStateDelegate {
 public:
  ModuleLogin();
  void Show(Arg arg) override;
  void RealLogin();  // with the sign-in that is stored
  void LoginOut(std::string moduleName);
  OPERATIONS(ModuleLogin, RealLogin, LoginOut)

  void OnSocketLoginSuccess() override { RequestVelaLogin(); }
  void OnSocketConnect() override {}
  void OnSocketConnectFail() override { Log(*this, "LoginFail"); }

 private:
  void AutoLogin();
  void RequestVelaLogin();
  void HandlerLogin(const LoginResponse& msg);
  void onRcvReconnect(const ReconnectResponse& msg);

  void OnTokenExpired(bool needReLogin);
  void RefreshAccessToken(bool needReLogin);
  void OnRefreshed(int errcode);

  bool isLoginUI = false;            // until the game server has answered: the hall opens then
  std::unique_ptr<Object> refresh_;  // asks for new tokens, one at a time
  bool needReLogin_ = false;         // once they are here
};
