#pragma once
#include "engine/node.h"

// A long list of equal rows. Only as many exist as can be in sight; whichever comes into sight is filled anew.
class RecyclingList : public Component {
 public:
  Ref<Node> ChildObj;    // the template of a row
  float RowPadding = 6;  // between two of them
  SETTINGS(Component, ChildObj, RowPadding)

  int RowCount = 0;
  std::function<void(Node& row, int index)> ItemCallback;

  void Show(size_t rows, std::function<void(Node& row, int index)> fill);
  // The same list as it is by now. It keeps its place, as far as it is long enough.
  void ShowNewer(size_t rows, std::function<void(Node& row, int index)> fill);
  void Refresh();      // all of it, from the top
  void RefreshRows();  // what is in sight, where it stands

  void Awake() override;
  void Arrange() override;

 private:
  float Step() const { return ChildObj->extra.y + RowPadding; }
  void Fill(int index);

  Ref<Node> content_;
  std::vector<Ref<Node>> rows_;  // row n is shown by the one at n modulo their number
  int first_ = 0;                // in sight
};
