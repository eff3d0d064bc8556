#include "start.h"

#include "engine/config.h"

void ReviewCfg::Init() {}
bool ReviewCfg::isReview() { return config::Flag("review_mode"); }

void QNProject::InitSdk() {}
