#pragma once
#include "data/pictures/remote_images.h"

// Somebody in a list, with a button for what can be done.
class UIGuildMemberSlot : public Component {
 public:
  Ref<Image> heard;
  Ref<Text> userName, userId;
  Ref<Node> button;
  SETTINGS(Component, heard, userName, userId, button)
  CLICKS(Component, OnPress)

  std::function<void()> pressed;
  void OnPress() { pressed(); }
  void Fill(int id, const std::string& img, const std::string& name, const std::string& shown_id) {
    node().name = "member" + std::to_string(id);
    userName->text = name;
    userId->text = shown_id;
    PlayerHeadManager::Instance().attach(heard, id, img);
  }
};
