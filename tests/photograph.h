#pragma once
#include "engine/canvas.h"
#include "engine/stage.h"

inline Routine Save(Canvas& canvas, std::string file) {  // the picture of this frame
  co_await FrameEnd();
  canvas.Save(file);
}
