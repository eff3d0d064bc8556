#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// What is counted with a server's numbers stays a number, whatever it tells: Bounded(2 * int64_t{times}).
inline int Bounded(int64_t number) {
  using Limits = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
}
inline void AddTo(int& sum, int64_t more) { sum = Bounded(sum + more); }
