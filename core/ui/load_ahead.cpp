#include "load_ahead.h"

#include "engine/layout.h"
#include "engine/stage.h"

void LoadAhead(const std::string& layout_path) {
  const Ref<Node> page = layout::FindOrLoadTemplate(layout_path);
  Canvas* const canvas = Stage::Now().canvas;
  if (!page || !canvas) return;
  const bool unfinished = canvas->unfinished;
  for (const Ref<Image>& image : page->GetBelow<Image>())
    if (!image->sprite.empty()) canvas->FindOrCreate(image->sprite);
  canvas->unfinished = unfinished;  // this frame needn't wait for these images
}
