#pragma once
#include <filesystem>
#include <optional>
#include <string>

// Reports of crashes, for the operator. They go to a server that accepts Sentry's envelopes, such as GlitchTip.

// A crash in the log of an earlier start.
struct LoggedCrash {
  std::string log;      // name of the log's last file
  std::string text;     // this file, which ends with the crash
  std::string release;  // such as com.lanwan.leyou@1.2+77
  std::string device;
};
// Finds out whether the last start has crashed. Must be called before the log of this start begins.
std::optional<LoggedCrash> FindLastCrash(const std::filesystem::path& logs);

// Sends the crash to the address in the setting "crash_reports", unless it was sent before, and waits up to three
// seconds for the reply. So even a client that crashes at each start is reported.
void SendCrash(const LoggedCrash& crash);
std::string CrashAsEnvelope(const LoggedCrash& crash);
