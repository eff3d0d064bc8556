#pragma once
#include "core/lists/recycling_list.h"
#include "data/pictures/remote_images.h"
#include "rows.h"

// Somebody in a list, or a club that is blocked, with a button for what can be done.
class UIGuildMemberSlot : public Component {
 public:
  Ref<Image> heard;
  Ref<Text> userName, userId;  // below the name: the id, or when somebody was last here
  Ref<Node> button;
  SETTINGS(Component, heard, userName, userId, button)
  CLICKS(Component, OnPress)

  std::function<void()> pressed;
  void OnPress() {
    const auto press = pressed;  // it may fill the slot anew, and be replaced while it runs
    press();
  }
  void Fill(int id, const std::string& img, const std::string& name, const std::string& below_name) {
    node().name = "member" + std::to_string(id);
    userName->text = name;
    userId->text = below_name;
    PlayerHeadManager::Instance().attach(heard, id, img);
  }
};

// A row that has several of them, for long lists. These keep their place.
class UIBanitRoomAddItem : public Component {
 public:
  std::vector<Ref<UIGuildMemberSlot>> playerNodes;  // beside each other
  SETTINGS(Component, playerNodes)

  static void ShowIn(RecyclingList& list, size_t count,
                     const std::function<void(UIGuildMemberSlot& slot, size_t place)>& fill) {
    const size_t slots = list.ChildObj->Get<UIBanitRoomAddItem>()->playerNodes.size();
    list.ShowNewer(RowsFor(count, slots), [=](Node& row, int index) {
      FillRow(index, row.Get<UIBanitRoomAddItem>()->playerNodes, count, fill);
    });
  }
};
