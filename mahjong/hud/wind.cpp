#include "wind.h"

#include "core/edition.h"
#include "core/ui/utils.h"
#include "engine/layout.h"

namespace mahjong {

FengQuan::FengQuan(RoomScene& scene)
    : fengImg(layout::Load(edition::ResPath("Room/FengQuan"))->Clone(&*scene.Node_Bg).Get<Image>()) {
  fengImg->node().Show(false);
}
FengQuan::~FengQuan() {
  if (fengImg) fengImg->node().Destroy();
}

void FengQuan::Refresh(int wind) {
  if (wind < 0 || wind > 4) return;
  fengImg->node().Show(true);
  UIUtils::SetImage(fengImg, "Room_Mahjong", "feng" + std::to_string(wind + 1));
}

}  // namespace mahjong
