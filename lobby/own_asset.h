#pragma once
#include "core/global_event.h"
#include "data/user.h"
#include "engine/graphic.h"

// Says in the text around it how much the player owns.
class OwnAsset : public Component {
 public:
  int asset = 0;  // a DataMgr::AssetType
  SETTINGS(Component, asset)

  void Awake() override { GlobalEvent::OnAtsRefreshed.AddListener<&OwnAsset::OnEnable>(this); }
  void OnEnable() override {
    const int count = DataMgr::Instance().Assest(DataMgr::AssetType{asset});
    node().Parent()->Get<Text>()->text = std::to_string(count);
  }
};
