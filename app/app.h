#pragma once
#include "engine/stage.h"

// The client without its window: what main() and the journeys start.
class App {
 public:
  App();
  Stage stage;
};
