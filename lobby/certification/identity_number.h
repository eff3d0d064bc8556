#pragma once
#include <chrono>
#include <optional>
#include <string>

// The holder's date of birth, out of a resident identity number of 15 or 18 characters; none: it is no such number.
std::optional<std::chrono::year_month_day> BirthOf(const std::string& number);

int AgeOn(std::chrono::year_month_day today, std::chrono::year_month_day birth);
