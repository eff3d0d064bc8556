#pragma once
#include <string>

struct Md5Utils {
  static std::string Md5(const std::string& str, bool isUpper);  // 32 hexadecimal digits
};

struct WebUrlUtils {
  static std::string UrlEncode(const std::string& value);  // as forms write it: a blank becomes +
};

std::string NewUuid();
