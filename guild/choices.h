#pragma once
#include "core/lists/tabs.h"

// Texts in a row or a column, one of them chosen.
class UIChoice : public TabListViewItem<std::string> {
 public:
  std::vector<Ref<Text>> labels;  // of both looks
  SETTINGS(TabListViewItem<std::string>, labels)

  void RefreshUI(int, const std::string& label) override {
    node().name = label;
    for (const Ref<Text>& text : labels) text->text = label;
  }
};

class UIChoices : public UITabListView<UIChoice, std::string> {
 public:
  void Offer(const std::vector<std::string>& labels, int chosen) {
    RefreshItems(labels);
    SetSelectedById(chosen);
  }
  int Chosen() const { return GetSelectedItem()->Id; }
};
