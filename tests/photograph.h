#pragma once
#include "engine/canvas.h"
#include "engine/routine.h"

inline Routine Save(Canvas& canvas, std::string file) {  // what the next frame shows
  co_await FrameEnd();
  canvas.Save(file);
}
