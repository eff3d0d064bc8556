#include "device.h"

#include <SDL.h>

#include "core/codes.h"
#include "core/log.h"
#include "core/storage/user_default.h"
#include "core/ui/toast.h"
#include "engine/config.h"

std::string NativeInterface::getPackageName() { return config::Text("package"); }

int NativeInterface::getCurrentBatteryNum() {
  int percent = -1;
  SDL_GetPowerInfo(nullptr, &percent);
  return percent < 0 ? -100 : percent;
}

std::string NativeInterface::getDeviceId() {
  constexpr const char* kKey = "NativeDeviceId";
  UserDefault& stored = UserDefault::Instance();
  if (!stored.HasKey(kKey)) stored.SetStringForKey(kKey, NewUuid());
  return stored.GetStringByKey(kKey, "");
}

bool OpenUrl(const std::string& url) {
  const bool allowed = url.starts_with("https://") || url.starts_with("http://") || url == config::Text("chat_address");
  if (!allowed) Debuger::LogError("OpenUrl", "only web pages are opened, no " + url.substr(0, url.find(':')));
  const bool opened = allowed && !SDL_OpenURL(url.c_str());
  if (allowed && !opened)
    ToastMsg::Instance().ShowMsg(url.starts_with("http") ? "无法打开浏览器" : "无法打开微信，请先安装");
  return opened;
}
