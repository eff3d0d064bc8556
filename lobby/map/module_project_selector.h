#pragma once
#include "core/module.h"

// The map, on which the player chooses his province.
class ModuleProjectSelector : public BusinessModule {
 public:
  void Show(Arg) override;
  static void SignOutAndOpenMap();
  static void AskThenSignOutAndOpenMap();                    // for players who are signed in
  static void SelectedProject(const std::string& province);  // stores the province, and switches the client to it
};
