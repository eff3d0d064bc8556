#pragma once
#include <nlohmann/json.hpp>
#include <stdexcept>

// Throws what is wrong, and where. The parser's own complaint goes on to quote what stands there, which may be a key or
// somebody's name.
template <class Json>
Json ParseJson(std::string_view text) try {
  return Json::parse(text);
} catch (const typename Json::parse_error& error) {
  const std::string complaint = error.what();
  throw std::runtime_error(complaint.substr(0, complaint.find("; last read")));
}
