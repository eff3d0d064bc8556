#pragma once
#include "messages.h"

// The line of text that tells how a seat won or lost. Names are data, by the numbers that the server uses.
namespace mahjong::detail {

std::string Name(const std::string& table, int number);   // none: ""
std::string Join(const std::vector<std::string>& items);  // a blank after each; the empty ones leave no trace
std::string Line(const GC_ROUND_REPORT& report, int seat, bool banker, const std::string& wins);

}  // namespace mahjong::detail
