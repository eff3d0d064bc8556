#include "project_mgr.h"

#include "core/edition.h"

constexpr const char* kNames[] = {"None",    "Hainan", "Guangdong", "Hunan",   "Fujian", "Yunnan",  "Guangxi",
                                  "Guizhou", "Shanxi", "Sichuan",   "Neimeng", "Gansu",  "Ningxia", "Anhui"};

void ProjectMgr::SetCurProject(const std::string& projNs, bool canChangeProject) {
  CurProjectSimpleNamespace = edition::name = projNs;
  CanChangeProj = canChangeProject;
}

bool ProjectMgr::IsProject(ProjectNS proj) { return CurProjectSimpleNamespace == kNames[static_cast<int>(proj)]; }
