#include "value.h"

#include <cmath>
#include <cstdlib>

std::optional<std::string> Reader::ScalarAsText() {
  switch (mp_typeof(*at)) {
    case MP_UINT: return std::to_string(mp_decode_uint(&at));
    case MP_INT: return std::to_string(mp_decode_int(&at));
    case MP_FLOAT: return NumUtils::ToTextWithoutExponent(mp_decode_float(&at));
    case MP_DOUBLE: return NumUtils::ToTextWithoutExponent(mp_decode_double(&at));
    case MP_BOOL: return mp_decode_bool(&at) ? "true" : "false";
    case MP_STR:
    case MP_BIN: return std::string(Bytes());
    default: return {};
  }
}

std::string Reader::ScalarWithoutTrailingZeros() {
  std::string number = ScalarAsText().value_or("");
  if (number.find('.') == number.npos) return number;
  number.erase(number.find_last_not_of('0') + 1);
  if (number.ends_with('.')) number.pop_back();
  return number;
}

std::string Reader::Text() {
  if (SkipIfNil()) return {};
  const auto text = ScalarAsText();
  if (!text) Fail("a text");
  return *text;
}

double Reader::Real() {
  if (mp_typeof(*at) == MP_DOUBLE) return mp_decode_double(&at);
  const std::string text = ScalarAsText().value_or("");
  char* end = nullptr;
  const double number = std::strtod(text.c_str(), &end);  // on phones, std::from_chars may only know whole numbers
  if (text.empty() || *end || !std::isfinite(number)) Fail("a number");
  return number;
}

bool Reader::Flag() {
  if (mp_typeof(*at) == MP_BOOL) return mp_decode_bool(&at);
  const std::string told = ScalarWithoutTrailingZeros();
  const bool is_set = told == "1" || told == "true";
  if (!is_set && told != "0" && told != "false") Fail("a flag");
  return is_set;
}
