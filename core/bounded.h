#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Counting with a server's numbers stops at the limits of an int; widen one first: Bounded(2 * int64_t{times}).
inline int Bounded(int64_t number) {
  using Limits = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
}
inline void AddTo(int& sum, int64_t more) { sum = Bounded(sum + more); }
