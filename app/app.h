#pragma once
#include "engine/stage.h"

void AddAllClasses();  // of every folder, once

// The client without its window: what main() shows and what journeys play.
class App {
 public:
  App();
  Stage stage;
};
