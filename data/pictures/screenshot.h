#pragma once
#include <functional>
#include <string>

struct Screenshot {
  static void CaptureScreenshot(const std::string& imgFileName, std::function<void(std::string file)> callback);
};
