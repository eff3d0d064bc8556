#include "app_main.h"

#include <SDL.h>

#include "core/edition.h"
#include "core/global_event.h"
#include "core/log.h"
#include "core/module.h"
#include "core/release_manager.h"
#include "core/ui/loading.h"
#include "core/ui/ui_manager.h"
#include "editions/project_mgr.h"
#include "engine/guard.h"
#include "engine/stage.h"
#include "lobby/game_director.h"
#include "sdk/start.h"

void Startup::Initialize() { on_error("Method Initialize called "); }

void AppMain::Start() {
  ReviewCfg::Init();
  SDL_DisableScreenSaver();
  on_error("Method AppMain Start called ");
  Stage::Now().persistent.push_back(node());
  ModuleManager::Instance().Init("Game.Module");
  UIManager::MainPage = UIDef::UI_MAIN;
  UIManager::MainScene = "Main";
  ListenToReconnects(GlobalEvent::velaOnDisConnect, GlobalEvent::velaOnReLoginSuccess, "正在尝试重新重连......");
  ListenToReconnects(XGlobalEvent::pluginOnDisConnect, XGlobalEvent::pluginOnReLoginSuccess,
                     "正在尝试重新重连X......");
  Stage::Now().paused.AddListener<&AppMain::OnApplicationPause>(this);
  Stage::Now().focused.AddListener<&AppMain::OnApplicationFocus>(this);
  ChangeProject2Login();
  QNProject::InitSdk();
}

void AppMain::Update() {}

void AppMain::ChangeProject2Login() {
  ProjectMgr::SetCurProject("Hainan", false);
  UIManager::Instance().Init(edition::ResPath("UI/"));
  ReleaseManager::Instance().ReloadData();
  GameDirector::Instance().ShowLogin();
}

void AppMain::OnApplicationPause(bool paused) {
  Log(*this, "OnApplicationPause:{0}", paused);
  Log(*this, paused ? "切换到后台" : "切换到前台");
  GlobalEvent::onApplicationPause.Invoke(paused);
  XGlobalEvent::onApplicationPause.Invoke(paused);
}

void AppMain::OnApplicationFocus(bool focus) {
  Log(*this, "OnApplicationFocus:{0}", focus);
  GlobalEvent::onApplicationFocus.Invoke(focus);
}
