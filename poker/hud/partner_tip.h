#pragma once
#include "engine/widgets.h"
#include "poker/pk_data.h"

namespace poker {

// Who is there, in the middle of the table, until teams are drawn.
class PartnerTip2v2 : public Component {
 public:
  std::vector<Ref<Image>> playerHeads;
  std::vector<Ref<Text>> names;
  SETTINGS(Component, playerHeads, names)

  void Update() override;

 private:
  std::vector<int> shown_;
};

void ShowPartnerTip(RoomScene& table);

}  // namespace poker
