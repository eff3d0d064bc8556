#pragma once
#include <string>

#include "geometry.h"

// What is known about a picture before it is drawn. Pictures have two pixels a point of the canvas. A name starts at
// the atlases ("UI_Common/panel"), at the assets, or is the whole path of a local file.
struct Picture {
  std::string file;                                // none: there is no such picture
  Vec2 size;                                       // in points
  float left = 0, top = 0, right = 0, bottom = 0;  // borders that keep their size, in points; none: drawn whole
  int columns = 1, rows = 1;                       // frames, read row by row
  float speed = 0;                                 // of them a second

  bool Stretches() const { return left + top + right + bottom > 0; }
  Vec2 FrameSize() const { return {size.x / columns, size.y / rows}; }

  static const Picture& Find(const std::string& name);
  static Vec2 PixelsOf(const std::string& file);  // from its first bytes; none: it is neither PNG nor JPEG
  static constexpr float kPixels = 2;             // a point
};
