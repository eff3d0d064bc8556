#include "manner.h"

#include <random>

Manner::Manner(unsigned seed) {
  std::mt19937 chance(seed);
  const auto either = [&] { return chance() % 2 == 1; };
  tells_passes = either();
  turns_first = either();
  repeats = either();
  constexpr int kStates[] = {1, 0, 0, 0, 3, 0, 0, 0};  // journeys play on then, which takes time
  between_hands = kStates[chance() % std::size(kStates)];
  refuses_once = either();
  naps = either() ? 0.4f : 0;
  web_takes = either() ? 1 : 0;
}
