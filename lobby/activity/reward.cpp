#include "reward.h"

#include "core/ui/toast.h"
#include "data/user.h"
#include "editions/project_mgr.h"

std::string ActivityPath(const std::string& operation, int activity) {
  return Fill("/activity/new/api/v1/{0}?ActiveID={1}{2}", operation, ProjectMgr::CurrentProvince().Appid, activity);
}

void SendRewardOrMailChange(const std::string& path, HttpClient::ReplyHandler callback, const std::string& json) {
  const auto answered = [callback](const HttpReply& reply) {
    if (HasExpiredToken(reply)) return ToastMsg::Instance().ShowMsg(kTokenExpiredText);
    callback(reply);
  };
  HttpClient::Instance().Change(ThisSignIn(), HttpConst::DEF_DOMAIN() + path, answered, json);
}
