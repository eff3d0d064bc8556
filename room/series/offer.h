#pragma once
#include "core/ui/texts.h"
#include "engine/layout.h"
#include "room/module_room.h"

// What the open room has of a kind; none, if it has no such thing.
template <class T>
Ref<T> OfRoom() {
  const auto module = ModuleRoom::Now();
  return module && module->m_CurrRoom ? module->m_CurrRoom->roomComponents.Get<T>() : nullptr;
}

// Its part of the table, which may stay for the next room.
template <class T>
class TablePart {
 public:
  explicit TablePart(const char* path)
      : part_(layout::Load(edition::ResPath(path))->Clone(ModuleRoom::Now()->m_CurrRoom->Node_Player.Get()).Get<T>()) {}
  TablePart(const TablePart&) = delete;
  ~TablePart() {
    if (part_) part_->node().Destroy();
  }
  T* operator->() const { return part_.Get(); }

 private:
  Ref<T> part_;
};

// Stands beside the table: a button, and a bubble that says what it is for. Whoever closes the bubble twice isn't shown
// it again that day, unless he presses the button.
class TableOffer : public Component {
 public:
  std::string CloseKey;  // under which that day is kept
  Ref<Node> button, bubble;
  Ref<TimedTransText> tips;
  SETTINGS(Component, CloseKey, button, bubble, tips)
  CLICKS(Component, ClickClose, ClickBtn)

  void Awake() override;
  void Offer();
  void Withdraw();
  void ClickClose();
  virtual void ClickBtn() { bubble->Show(!bubble->Shown()); }

 protected:
  virtual std::vector<std::string> Hints() const = 0;  // take turns

 private:
  int closeCount = 0;  // since it was offered
};
