#include "crash_report.h"

#include <SDL_timer.h>

#include <nlohmann/json.hpp>
#include <regex>
#include <set>

#include "core/codes.h"
#include "core/crash.h"
#include "core/log.h"
#include "core/utils.h"
#include "engine/config.h"
#include "engine/files.h"
#include "engine/guard.h"
#include "engine/preferences.h"
#include "engine/web.h"
#include "start.h"

using Json = nlohmann::json;

// ---- reading the log ----

// The rest of the line that follows this text, or an empty text.
static std::string RestOfLine(const std::string& text, std::string_view after) {
  const size_t at = text.rfind(after);
  if (at == text.npos) return "";
  const size_t begin = at + after.size();
  return text.substr(begin, text.find('\n', begin) - begin);
}

std::optional<LoggedCrash> FindLastCrash(const std::filesystem::path& logs) try {
  if (!std::filesystem::exists(logs)) return {};
  const std::set<std::filesystem::path> files(std::filesystem::directory_iterator(logs), {});
  if (files.empty()) return {};
  const std::filesystem::path last = *files.rbegin();
  LoggedCrash crash{.log = last.filename(), .text = files::Read(last)};
  if (crash.text.find(kCrashed) == crash.text.npos) return {};
  // The first line of the first file names the client's version. The files of one start only differ in their number.
  std::string first = last;
  first.replace(first.size() - std::string_view("001.log").size(), 3, "001");
  const std::string start = std::filesystem::exists(first) ? files::Read(first) : "";
  std::smatch parts;
  if (std::regex_search(start, parts, std::regex(R"(Startup::\(\) (\S+) (\S+) \((\d+)\) on (.*))"))) {
    crash.release = parts.str(1) + "@" + parts.str(2) + "+" + parts.str(3);
    crash.device = parts[4];
  }
  return crash;
} catch (const std::exception& error) {  // an unreadable log must not keep the client from starting
  on_error("the last log can't be read: " + std::string(error.what()));
  return {};
}

// The last lines before the crash. Of messages and web requests, they keep only what was sent, because the contents can
// name other players. So do toasts and dialogs.
static Json LastLines(const std::string& log) {
  constexpr size_t kLines = 50, kLongest = 300;
  static const std::regex kept(
      R"(\[\w\](\S+) ((?:VelaSocket|PluginSocket)::.*msgid = \w+|HttpClient::\(\) (?:request|reply) \d+ [^ :]+:[^ :]+|(?:Startup|Engine|Crash)::.*))");
  std::deque<std::string> lines;
  std::istringstream all(log.substr(0, log.rfind(kCrashed)));
  for (std::string line; std::getline(all, line);) {
    line.resize(std::min(line.size(), kLongest));  // for a long message, std::regex could use up the stack
    std::smatch parts;
    if (!std::regex_search(line, parts, kept)) continue;
    lines.push_back(parts.str(1) + " " + parts.str(2));
    if (lines.size() > kLines) lines.pop_front();
  }
  return lines;
}

// ---- the report ----

// The form in which these servers expect a build id: its first 16 bytes, with the first three numbers reversed. Some
// linkers write a shorter one, to which zeros are added.
static std::string DebugId(std::string build_id) {
  if (build_id.empty()) return "";
  build_id.resize(std::max<size_t>(build_id.size(), 32), '0');
  std::string id;
  for (const int byte : {3, 2, 1, 0, -1, 5, 4, -1, 7, 6, -1, 8, 9, -1, 10, 11, 12, 13, 14, 15})
    id += byte < 0 ? "-" : build_id.substr(2 * byte, 2);
  return id;
}

static std::string Hexadecimal(uint64_t number) {
  char text[20];
  std::snprintf(text, sizeof text, "0x%llx", static_cast<unsigned long long>(number));
  return text;
}

// The innermost call in the client's own code, such as "liblanwan.so 0x1a2b". Without it, a server that has no symbols
// would take all crashes with the same signal for one error.
static std::string PlaceOfCrash(const std::string& crash) {
  static const std::regex place(R"([^/\s]*lanwan[^/\s]* 0x[0-9a-f]+)");
  std::smatch found;
  return std::regex_search(crash, found, place) ? found.str() : "";
}

// The log has an offset in a library for each call. The report places each library at an address of its own.
static void AddStack(Json& event, const std::string& crash) {
  static const std::regex call(R"(\n    (\S+) 0x([0-9a-f]+) ([0-9a-f]*))");
  std::vector<std::string> libraries;
  Json images = Json::array(), frames = Json::array();
  for (std::sregex_iterator i(crash.begin(), crash.end(), call), end; i != end; ++i) {
    const std::string library = i->str(1), build_id = i->str(3);
    const auto known = std::ranges::find(libraries, library);
    const uint64_t address = (known - libraries.begin() + 1) << 32;
    if (known == libraries.end()) {
      libraries.push_back(library);
      images.push_back({{"type", "elf"},
                        {"code_file", library},
                        {"code_id", build_id},
                        {"debug_id", DebugId(build_id)},
                        {"image_addr", Hexadecimal(address)},
                        {"image_size", 0xffffffff}});
    }
    frames.insert(frames.begin(),
                  Json{{"package", library},  // the innermost call comes last
                       {"filename", std::filesystem::path(library).filename()},
                       {"image_addr", Hexadecimal(address)},
                       {"instruction_addr", Hexadecimal(address + std::stoull(i->str(2), nullptr, 16))}});
  }
  event["exception"]["values"][0]["stacktrace"]["frames"] = frames;
  event["debug_meta"]["images"] = images;
}

std::string CrashAsEnvelope(const LoggedCrash& crash) {
  const std::string section = crash.text.substr(crash.text.rfind(kCrashed));
  const std::string reason = RestOfLine(section, kCrashed), exception = RestOfLine(crash.text, "uncaught exception: ");
  // A Java exception has its stack as text.
  const bool is_java = section.find("\n\tat ") != section.npos;
  const std::string id = Md5Utils::Md5(crash.log + crash.device);
  Json event{{"event_id", id},
             {"platform", "native"},
             {"level", "fatal"},
             {"release", crash.release},
             {"tags", {{"device", crash.device}}},
             {"extra", {{"log", LastLines(crash.text)}}}};
  event["exception"]["values"] = {{{"type", reason.substr(0, reason.find(", player"))},
                                   {"value", is_java             ? section.substr(kCrashed.size())
                                             : exception.empty() ? PlaceOfCrash(section)
                                                                 : exception}}};
  std::smatch player;
  if (std::regex_search(reason, player, std::regex(R"(player ([1-9]\d*))"))) event["user"]["id"] = player.str(1);
  AddStack(event, section);
  const std::string body = event.dump(-1, ' ', false, Json::error_handler_t::replace);
  return Json{{"event_id", id}}.dump() + "\n" + Json{{"type", "event"}, {"length", body.size()}}.dump() + "\n" + body;
}

// ---- sending it ----

// Counts the reports of one day, so that a client that always crashes doesn't flood the server. Returns false if there
// were enough of them.
static bool CountReportOfToday() {
  constexpr int kPerDay = 5;
  constexpr const char *kDay = "crash_report_day", *kCount = "crash_reports_of_day";
  Preferences& preferences = Preferences::Now();
  const std::string today = TimeUtils::GetDateTime(0, "yyyy-MM-dd");
  const int count = preferences.Get<std::string>(kDay, "") == today ? preferences.Get(kCount, 0) : 0;
  if (count == kPerDay) return false;
  preferences.Set(kDay, today);
  preferences.Set(kCount, count + 1);
  return true;
}

void SendCrash(const LoggedCrash& crash) try {
  constexpr const char* kReported = "reported_crash";
  // Such as https://key@crashes.example.com/1: the server's own form.
  static const std::regex form(R"((https?://)(\w+)@(.+)/(\d+))");
  const std::string address = config::Text("crash_reports");
  std::smatch parts;
  if (!std::regex_match(address, parts, form) || !QNProject::isAgreedPrivacy()) return;
  if (Preferences::Now().Get<std::string>(kReported, "") == crash.log || !CountReportOfToday()) return;
  bool has_ended = false;
  const auto take = [&](const WebReply& reply) {
    has_ended = true;
    if (!reply.Ok()) return LogWarning("Crash", "the report was not sent: {0}", reply.Problem());
    Preferences::Now().Set(kReported, crash.log);
  };
  const Object owner;
  web::Send(owner,
            {.url = parts.str(1) + parts.str(3) + "/api/" + parts.str(4) + "/envelope/",
             .headers = {"Content-Type: application/x-sentry-envelope",
                         "X-Sentry-Auth: Sentry sentry_version=7, sentry_client=leyou/1, sentry_key=" + parts.str(2)},
             .body = CrashAsEnvelope(crash)},
            take);
  constexpr int kPatience = 3000, kStep = 20;  // milliseconds
  for (int waited = 0; !has_ended && waited < kPatience; waited += kStep) {
    SDL_Delay(kStep);
    web::HandleTransfers(kStep / 1000.0f, 0);
  }
  Preferences::Now().SaveIfChanged();  // the client may crash before the end of its first frame
} catch (const std::exception& error) {
  LogWarning("Crash", "there is no report: {0}", error.what());
}
