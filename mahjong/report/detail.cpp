#include "detail.h"

#include "core/wire/json.h"
#include "engine/files.h"
#include "engine/layout.h"

namespace mahjong::detail {

std::string Name(const std::string& table, int number) {
  using Names = std::map<std::string, std::vector<std::string>>;
  static const auto all = FromJson<Names>(files::Read(layout::folder + "Common/Editions/ScoreDetail.json"));
  const auto& names = all.at(table);
  return number < 1 || number > static_cast<int>(names.size()) ? "" : names[number - 1];
}

std::string Join(const std::vector<std::string>& items) {
  std::string line;
  for (const std::string& item : items)
    if (!item.empty()) line += item + " ";
  return line;
}

static std::string Counted(const char* format, int count) { return count > 0 ? Fill(format, count) : ""; }

std::string Line(const GC_ROUND_REPORT& report, int seat, bool banker, const std::string& wins) {
  std::vector<std::string> items{Counted("暗杠X{0}", report.concealed[seat]) +
                                 Counted("明杠X{0}", report.exposed[seat]) + Counted("点杠X{0}", report.fed[seat])};
  for (const int id : report.opening[seat]) items.push_back(Name("opening", id));
  for (const int id : report.hu[seat]) items.push_back(Name(wins, id));
  items.push_back(Name("win", report.win[seat]));
  if (banker && report.followed) items.push_back("被跟庄");
  items.push_back(Name("bonus", report.bonus));
  return Join(items);
}

}  // namespace mahjong::detail
