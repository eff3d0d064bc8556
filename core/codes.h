#pragma once
#include <string>

struct Md5Utils {
  static std::string Md5(const std::string& str);  // 32 hexadecimal digits
  static std::string UpperMd5(const std::string& str);
};

std::string NewUuid();
