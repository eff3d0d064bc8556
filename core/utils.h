#pragma once
#include <charconv>
#include <ctime>
#include <functional>
#include <optional>

#include "engine/geometry.h"
#include "engine/routine.h"

namespace Utils {

double GetDistance(double lat1, double lng1, double lat2, double lng2);                  // metres over the globe
std::optional<double> DistanceByStrs(const std::string& str1, const std::string& str2);  // of "latitude,longitude"
double DistanceSQ(Vec2 p, Vec2 q);
bool IsZWOrNumber(const std::string& value);  // Chinese letters and digits, at least one
void CopyStr(const std::string& str);         // to the clipboard, and says so
Ref<Task> PerformWithDelayGlobal(std::function<void()> listener, float time);

// As the faces of the tiles are named: the edition's own way, or dragons as a colour of their own.
void transformZFBColorOrNumber(int& Color, int& Number);
enum class Face { Large, Small };
std::string GetTitleFace(int Color, int Number, Face face);

}  // namespace Utils

// The device's clock. Server times are seconds since 1970; a local date uses the offset of its own moment.
namespace TimeUtils {

constexpr int OnDaySecond = 86400, OnHourSecond = 3600;

uint32_t GetUnixTime();
extern std::function<int64_t()> CurrentTimeMillis;  // tests have an hour of their own
inline int64_t CurrentTimeSecond() { return CurrentTimeMillis() / 1000; }
tm GetLocalTime(uint32_t timeStamp);
std::string GetDateTime(uint32_t timeStamp, const std::string& format);  // "yyyy-MM-dd HH:mm:ss"; 0: now
int GetTimeOfDay();                                                      // seconds since midnight
std::string GetTimeString(std::string format, int64_t seconds);          // "%hh小时%mm分钟"
std::string DateStringFromNow(int64_t then);                             // "3天前"
std::string DateStringFromNowPart(int64_t then);  // the same without weeks, and nothing after 8 days

}  // namespace TimeUtils

namespace StringUtils {

std::string Stringformat(const std::string& str, int n);  // of a longer name the first n letters and "..."
std::string StringForEncryption(const std::string& mId);  // "12***678"
std::string StringShiled(const std::string& str);         // hides contact hints among the first three letters
std::string AsTyped(const std::string& name);             // for texts with marks: a name brings no marks or breaks
std::vector<std::string_view> Split(std::string_view text, char between);  // at least one part, some may be empty

template <class N = int>
std::optional<N> ToNumber(std::string_view text) {  // none: it is anything else, or doesn't fit
  const char* last = text.data() + text.size();
  N number = 0;
  const auto [end, error] = std::from_chars(text.data(), last, number);
  return error == std::errc() && end == last ? std::optional(number) : std::nullopt;
}

}  // namespace StringUtils

namespace NumUtils {

std::string formatBillionValue(int num);       // "1.5万", "2.5亿"; 100,000,000 itself is "10000万"
std::string processNum(int num, int baseNum);  // 15000 by 10000: "1.5"; less than baseNum stays as it is
std::string InFull(double num);                // 6, 6.5, 2000000

}  // namespace NumUtils
