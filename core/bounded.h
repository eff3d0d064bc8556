#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

// Counting with a server's numbers stops at the limits of an int; widen one first: Bounded(2 * int64_t{times}).
inline int Bounded(int64_t number) {
  using Limits = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
}
// Some of the platform's messages write whole numbers as 1.0. Whatever comes becomes an int.
inline int Whole(double number) {
  using Limits = std::numeric_limits<int>;
  return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, Limits::min(), Limits::max()));
}
inline void AddTo(int& sum, int64_t more) { sum = Bounded(sum + more); }
