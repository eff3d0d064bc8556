#pragma once
#include "core/module.h"
#include "editions/project_mgr.h"

// Lets the player choose his province, remembers it, and switches the whole client to it.
class ModuleProjectSelector : public BusinessModule {
 public:
  void Create(Arg args) override;
  void Show(Arg arg) override;
  void SelectedProject(ProjectNS project);
  static void ChooseAgain();  // signs out, to the map

  std::vector<ProjectNS> OpenProjects;
  ProjectNS CurProject = ProjectNS::None;
  bool NeedSelectedProj = true;

 private:
  void ChangeProject2Login();
};
