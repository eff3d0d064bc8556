#include "reward.h"

#include "editions/project_mgr.h"

std::string ActivityPath(const std::string& operation, int activity) {
  return Fill("/activity/new/api/v1/{0}?ActiveID={1}{2}", operation, ProjectMgr::CurrentProvince().Appid, activity);
}
