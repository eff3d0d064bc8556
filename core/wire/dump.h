#pragma once
#include "core/log.h"
#include "json.h"

// A message as JSON in the log, always written; secrets and whereabouts are hidden.
template <class T>
void LogJson(const T& who, const std::string& tips, Value msg) {
  Debuger::Write(Debuger::Dump, TagOf(who), tips + ToLog(msg));
}
