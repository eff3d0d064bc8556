#pragma once

// The reduced hall, for builds that are shown to a store: a plain setting, the same for everybody who runs the build.
struct ReviewCfg {
  static bool isReview();
};

// The phone maker's services start once the player has accepted the privacy text, and once only.
struct QNProject {
  static bool isAgreedPrivacy();
  static void AgreePrivacy();
  static void InitSdk();
  static void Quit();  // the client
};
