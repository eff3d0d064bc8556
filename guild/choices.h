#pragma once
#include "core/lists/tabs.h"

class UIChoice : public TabListViewItem<std::string> {
 public:
  std::vector<Ref<Text>> labels;  // the same text twice: as it looks when selected, and when not
  SETTINGS(TabListViewItem<std::string>, labels)

  void RefreshUI(int, const std::string& label) override {
    node().name = label;
    for (const Ref<Text>& text : labels) text->text = label;
  }
};

// A row or column of texts, of which the player selects one.
class UIChoices : public UITabListView<UIChoice, std::string> {
 public:
  void SetChoices(const std::vector<std::string>& labels, int chosen) {
    RefreshItems(labels);
    SetSelectedById(chosen);
  }
  int ChosenIndex() const { return GetSelectedItem()->Id; }
};
