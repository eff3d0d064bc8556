#pragma once
#include <string>

// What the phone answers when asked about itself.
namespace NativeInterface {

std::string getPackageName();  // the phone makers' stores have one each
std::string getVersionCode();  // the app's, also where a service calls it systemVersion
int getCurrentBatteryNum();    // in percent; −100: nobody knows
std::string getDeviceId();     // made once for an installation

}  // namespace NativeInterface

struct AppInfo {
  static inline bool Is3d = false;  // mahjong tables are drawn in three dimensions
};

// In the system's browser. Only web pages and the chat app are opened, whoever asks. False: nothing opens.
bool OpenUrl(const std::string& url);
