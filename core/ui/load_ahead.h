#pragma once
#include <string>

// Loads a layout and its images, because the player will certainly see it next. Does nothing if it was loaded before.
void LoadAhead(const std::string& layout_path);
