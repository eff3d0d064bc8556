#include "provinces/page.h"

const std::vector<const Province*> kProvinces = {&kHainan,  &kGuangdong, &kHunan,   &kFujian, &kYunnan,  &kGuangxi,
                                                 &kGuizhou, &kShanxi,    &kNeimeng, &kGansu,  &kNingxia, &kAnhui};
