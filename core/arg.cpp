#include "arg.h"

std::string Arg::TextForLog() const {
  if (!value_.has_value()) return "";
  if (const auto* text = std::any_cast<std::string>(&value_)) return *text;
  if (const auto* number = std::any_cast<int>(&value_)) return std::to_string(*number);
  return NameOf(value_.type());
}
