#include "simulated.h"

#include <map>

#include "calls.h"
#include "core/utils.h"
#include "engine/stage.h"
#include "events.h"

using namespace qnsdk;

static void Later(const char* method, const std::string& json) {
  Utils::PerformWithDelayGlobal([=] { QNBack::Call(method, {json}); }, 0.3f);
}

void InstallSimulatedSdk() {
  static bool ready = false;
  backend = [](const std::string&, const std::string& method, const qnsdk::Argument&) -> Answer {
    if (method == "VestaInitResult") return ready ? 0 : 1;
    if (method == "VestaInit") ready = true, Later("UInitResult", R"({"qnStatus":0})");
    if (method == "VestaLogin")
      Later("ULoginResult", R"({"qnStatus":0,"qnMsg":"","authToken":"simulated","userName":"山间明月","extuid":"1"})");
    return {};
  };
  static Object owner;
  Stage::Now().back.AddListener(owner, [] { QNBack::Call("UBackKey", {""}); });
}
