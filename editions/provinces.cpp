#include "provinces/page.h"

const std::vector<const Province*> kProvinces = {PAGES(province)};
