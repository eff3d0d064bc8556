#include "manner.h"

#include <random>

Manner::Manner(unsigned seed) {
  std::mt19937 chance(seed);
  const auto either = [&] { return chance() % 2 == 1; };
  tells_passes = either();
  turns_first = either();
  repeats = either();
  tells_between_hands = chance() % 4 == 0;  // journeys play on then, which takes time
  refuses_once = either();
  naps = either() ? 0.4f : 0;
  web_takes = either() ? 1 : 0;
}
