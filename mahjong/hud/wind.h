#pragma once
#include "room/scene.h"

namespace mahjong {

// The wind that prevails, below the room's plate: an addition to the table.
class FengQuan : public Object {
 public:
  explicit FengQuan(RoomScene& scene);
  ~FengQuan() override;
  void Refresh(int wind);  // 0 to 4; anything else changes nothing

 private:
  Ref<Image> fengImg;
};

}  // namespace mahjong
