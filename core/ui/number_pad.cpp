#include "number_pad.h"

#include <charconv>

int UINumberPad::Number() const {
  int number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return error == std::errc() ? number : 0;
}
