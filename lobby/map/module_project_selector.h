#pragma once
#include "core/module.h"

// The map, on which the player chooses his province.
class ModuleProjectSelector : public BusinessModule {
 public:
  void Show(Arg arg) override;
  static void ChooseAgain();                             // signs out, to the map
  static void SelectedProject(const std::string& name);  // remembers it, and switches the whole client to it
};
