#pragma once
#include "engine/component.h"

// Tells the log that the program was loaded.
struct Startup {
  static void Initialize();
};

// The entry: brings the services up in their order, lands on the login page, and drives the network every frame.
class AppMain : public Component {
 public:
  void Start() override;
  void Update() override;

 private:
  void OnApplicationPause(bool paused);
  void OnApplicationFocus(bool focus);
};
