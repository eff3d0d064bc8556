#include "module_login.h"

#include "core/global_event.h"
#include "core/module_def.h"
#include "core/release_manager.h"
#include "core/ui/loading.h"
#include "core/ui/ui_manager.h"
#include "core/utils.h"
#include "data/tables.h"
#include "data/user.h"
#include "net/http/http_client.h"
#include "net/socket_mgr.h"

constexpr int kRefreshAhead = 30 * 60;  // seconds before the access token ends
constexpr int kNoAnswer = 3001;

struct LoginMsgReq : RequestHallMsgBase<5006> {};

struct TokenData {
  std::string refreshToken, accessToken;
  int expiresIn = 0;
  FIELDS(TokenData, refreshToken, accessToken, expiresIn)
};
struct RefreshTokenRes {
  int errCode = 0;
  std::optional<TokenData> data;
  FIELDS(RefreshTokenRes, errCode, data)
};

static XSocket& Vela() { return SocketMgr::Instance().GetSocketByName("m_VelaSocket"); }

ModuleLogin::ModuleLogin() {
  GlobalEvent::onLogout.AddListener<&ModuleLogin::LoginOut>(this);
  GlobalEvent::tokenExpired.AddListener<&ModuleLogin::OnTokenExpired>(this);
  Vela().AddDelegate(*this);
}

void ModuleLogin::Show(Arg) {
  pointConfigModel::SendPoint("39");
  UIManager::Instance().OpenPage(UIDef::UI_LOGIN);
  DataMgr::Instance().GameSceneIn = DataMgr::GameSceneType::LOGIN;
  ModuleManager::Instance().ShowModule(ModuleDef::MODULE_COUSTOMNOTICE, "LOGIN");
  isLoginUI = true;
  AutoLogin();
}

void ModuleLogin::AutoLogin() {
  const auto pt = static_cast<LOGIN_TYPE>(DataMgr::Instance().GetAutoLoginPt());
  if (pt <= LOGIN_TYPE::NONE || pt >= LOGIN_TYPE::VIVO_LOGIN) return;
  const UserData& me = DataMgr::Instance().m_MyData.value();
  if (TimeUtils::GetUnixTime() >= me.refreshTokenTime + me.expiresIn - kRefreshAhead) return RefreshAccessToken(true);
  Log(*this, "refreshToken的有效期30分钟以上，直接登录，不再刷新token");
  RealLogin();
}

void ModuleLogin::RealLogin() {
  UILoading::ShowLoading({"正在请求登录服务器..."});
  SocketMgr::Instance().CreateConnect("m_VelaSocket");
  GlobalEvent::onUserCenterLoginSuccess.Invoke();
  for (const char* name : {ModuleDef::MODULE_GUILD, "Guild.Sidebar.ModuleSidebar"})
    ModuleManager::Instance().CreateModule(name);
  pointConfigModel::SendClientMsg();
}

// ---- the game server ----

void ModuleLogin::RequestVelaLogin() {  // also after the connection was lost
  Vela().RegisterMsgLinster(5007, *this, &ModuleLogin::HandlerLogin);
  Vela().RegisterMsgLinster(6044, *this, &ModuleLogin::onRcvReconnect);
  Vela().SendMessage(LoginMsgReq());
}

void ModuleLogin::HandlerLogin(const LoginResponse& msg) {
  UILoading::RemoveLoading();
  DataMgr& data = DataMgr::Instance();
  UserData& me = data.m_MyData.value();
  me.m_Room_server_id = msg.server_id;
  me.m_Room_node_id = msg.node_id;
  me.m_Room_server_name = msg.server_name;
  data.IsLoginGameUI = true;
  const bool first = std::exchange(isLoginUI, false);
  if (msg.status >= 2 && msg.node_id >= 1) {
    Vela().SendMessage(ReconnectMsg());
  } else if (msg.status >= 2) {
    LogError(*this, "HandlerLogin, node_id = {0} status = {1}", msg.node_id, msg.status);
  } else if (first) {
    Vela().UnregisterMsgListener(*this);
    ModuleManager::Instance().ShowModule(ModuleDef::MODULE_MAIN);
  } else if (data.GameSceneIn == DataMgr::GameSceneType::COMMONROOM) {
    ModuleManager::Instance().SendMessage(ModuleDef::MODULE_ROOM, "ExitRoom", {false});  // it no longer runs
  }
}

void ModuleLogin::onRcvReconnect(const ReconnectResponse& msg) {
  Vela().UnregisterMsgListener(*this);
  if (msg.error_code) LogError(*this, "onRcvReconnect{0}", msg.error_code);
}

// ---- the access token ----

void ModuleLogin::OnTokenExpired(bool needReLogin) {
  UILoading::RemoveLoading(true);
  RefreshAccessToken(needReLogin);
}

void ModuleLogin::RefreshAccessToken(bool needReLogin) {
  needReLogin_ |= needReLogin;
  if (needReLogin) UILoading::ShowLoading({"正在请求登录用户中心服务器..."});
  if (refresh_) return;
  refresh_ = std::make_unique<Object>();
  const auto answer = [this](const RefreshTokenRes& reply) {
    if (reply.errCode) return OnRefreshed(reply.errCode);
    if (!reply.data) return OnRefreshed(kNoAnswer);
    UserData& me = DataMgr::Instance().m_MyData.value();
    me.accessToken = reply.data->accessToken;
    me.refreshToken = reply.data->refreshToken;
    me.expiresIn = reply.data->expiresIn;
    me.refreshTokenTime = TimeUtils::GetUnixTime();
    DataMgr::Instance().UpdateCatch();
    OnRefreshed(0);
  };
  const UserData& me = DataMgr::Instance().m_MyData.value();
  HttpClient::Instance().UserCenterGetAsync(*refresh_, HttpDef::USERCENTER_TOKEN,
                                            HttpClient::As<RefreshTokenRes>(answer), [this] { OnRefreshed(kNoAnswer); },
                                            {{"gid", std::to_string(me.gid)}, {"refreshToken", me.refreshToken}});
}

void ModuleLogin::OnRefreshed(int errcode) {
  refresh_.reset();
  const bool offline = std::exchange(needReLogin_, false);
  if (offline && !errcode) RealLogin();
  if (offline) UILoading::RemoveLoading();
  if (!errcode || DataMgr::Instance().GameSceneIn == DataMgr::GameSceneType::LOGIN) return;
  if (offline || errcode != kNoAnswer) GlobalEvent::onLogout.Invoke("");  // else the next request tries again
}

void ModuleLogin::LoginOut(std::string moduleName) {
  refresh_.reset();
  needReLogin_ = false;
  UILoading::RemoveLoading(true);  // nothing is awaited any more
  DataMgr::Instance().Clear();
  SocketMgr::Instance().Close();
  if (DataMgr::Instance().GameSceneIn == DataMgr::GameSceneType::LOGIN && moduleName.empty()) return;
  UIManager::Instance().CloseAll();
  ReleaseManager::Instance().OnLogout();
  moduleName.empty() ? Show({}) : ModuleManager::Instance().ShowModule(moduleName);
}
