#pragma once
#include "core/module.h"

enum class ProjectNS : int {
  None,
  Hainan,
  Guangdong,
  Hunan,
  Fujian,
  Yunnan,
  Guangxi,
  Guizhou,
  Shanxi,
  Sichuan,
  Neimeng,
  Gansu,
  Ningxia,
  Anhui
};

// The current edition, and whatever depends on it.
class ProjectMgr : public ServiceModule<ProjectMgr> {
 public:
  static void SetCurProject(const std::string& projNs, bool canChangeProject);
  static bool IsProject(ProjectNS proj);

  static inline std::string CurProjectSimpleNamespace;
  static inline bool CanChangeProj = false;
};
