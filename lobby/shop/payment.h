#pragma once
#include "shop.h"

// Money goes through the store that published this package. The mall makes the order and knows whether it is paid; the
// store keeps a paid order until the player has heard of it, and tells of it again at the next chance.
namespace payment {

struct Channel {
  const char* package;    // the end of the package's name; "": of any other
  const char* ShopSpace;  // its part of the mall, which may be ""; nullptr: the mall isn't told one
  const char* ShopTog;    // what the second shelf is called
};
const Channel& Package();

void Listen();                           // once, before the others: hears what the store answers
void Buy(const ShopDatasItem& product);  // one at a time
void QueryMissOrder();                   // whenever the hall opens; asks only if there may be something new

}  // namespace payment
