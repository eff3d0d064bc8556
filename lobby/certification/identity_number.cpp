#include "identity_number.h"

#include <algorithm>

static bool HasValidProvince(const std::string& number) {
  constexpr int known[] = {11, 12, 13, 14, 15, 21, 22, 23, 31, 32, 33, 34, 35, 36, 37, 41, 42, 43,
                           44, 45, 46, 50, 51, 52, 53, 54, 61, 62, 63, 64, 65, 71, 81, 82, 91};
  return std::ranges::binary_search(known, std::stoi(number.substr(0, 2)));
}

static bool HasValidCheckCharacter(const std::string& number) {
  constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
  int sum = 0;
  for (int i = 0; i < 17; ++i) sum += (number[i] - '0') * weights[i];
  return "10X98765432"[sum % 11] == std::toupper(static_cast<unsigned char>(number[17]));
}

std::optional<std::chrono::year_month_day> BirthIfNumberIsValid(const std::string& identity_number) {
  const bool isLong = identity_number.size() == 18;  // with a four-digit year and a check character
  if (!isLong && identity_number.size() != 15) return {};
  const size_t digits = isLong ? 17 : 15;
  if (identity_number.find_first_not_of("0123456789") < digits || !HasValidProvince(identity_number)) return {};
  if (isLong && !HasValidCheckCharacter(identity_number)) return {};
  const int year = isLong ? std::stoi(identity_number.substr(6, 4)) : 1900 + std::stoi(identity_number.substr(6, 2));
  const unsigned month = std::stoi(identity_number.substr(isLong ? 10 : 8, 2)),
                 day = std::stoi(identity_number.substr(isLong ? 12 : 10, 2));
  const std::chrono::year_month_day birth{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  return birth.ok() ? std::optional(birth) : std::nullopt;
}

int AgeOn(std::chrono::year_month_day today, std::chrono::year_month_day birth) {
  const int years = static_cast<int>(today.year()) - static_cast<int>(birth.year());
  const bool hasBirthdayAhead = std::pair(today.month(), today.day()) < std::pair(birth.month(), birth.day());
  return hasBirthdayAhead ? years - 1 : years;
}
