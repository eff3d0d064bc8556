#pragma once
#include "editions/project_mgr.h"
#include "engine/fill.h"
#include "engine/graphic.h"
#include "module_project_selector.h"

// Writes the current province into the texts below, in place of {0}. A button below can let the player change it.
class CurrentProvince : public Component {
 public:
  CLICKS(Component, OnChange)

  void Awake() override {
    for (const Ref<Text>& text : node().GetBelow<Text>())
      text->text = Fill(text->text, ProjectMgr::CurrentProvince().ProjectName);
  }
  void OnChange() { ModuleProjectSelector::AskThenSignOutAndOpenMap(); }
};
