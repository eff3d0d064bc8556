#include "provinces/common.h"

const std::vector<const Province*> kProvinces = {PROVINCE_OBJECTS(province)};
