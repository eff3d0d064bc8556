#pragma once
#include "engine/graphic.h"

// How good the connection is, as bars: the delay of the last heartbeat lights one of the pictures, or none.
class UIXinhao : public Component {
 public:
  static inline float (*HeatBearTTl)() = [] { return 0.0f; };  // that delay in seconds; start-up says who knows it

  std::vector<Ref<Node>> xinhaoList;  // the weakest first
  Ref<Text> xinhaoTxDebug;            // the delay in words, where a layout has it
  SETTINGS(Component, xinhaoList, xinhaoTxDebug)

  static float Quality(float delay);  // from 0 to 1

  void Start() override { updateXinhao(0); }
  void Update() override;

 private:
  void updateXinhao(float quality);
  float pastTime = 0;  // since the last look
};
