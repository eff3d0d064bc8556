#pragma once
#include "engine/graphic.h"

// How good the connection is, as bars: one of the pictures is lit, by the delay of the last heartbeat.
class UIXinhao : public Component {
 public:
  // What the connection and the device answer; start-up names them.
  static inline float (*HeatBearTTl)() = [] { return 0.0f; };  // in seconds
  static inline bool (*OnWifi)() = [] { return false; };
  static inline int (*MaxSignalStrength)() = [] { return 4; };

  Ref<Node> xinhaoNo, wifiNo;
  std::vector<Ref<Node>> xinhaoList, wifiList;
  Ref<Text> xinhaoTxDebug;
  SETTINGS(Component, xinhaoNo, wifiNo, xinhaoList, wifiList, xinhaoTxDebug)

  static float Quality(float delay);  // from 0 to 1

  void Start() override { updateXinhao(); }
  void Update() override;

 private:
  void updateXinhao();
  float pastTime = 0, xinhaoStre = 0;
};
