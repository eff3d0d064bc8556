#pragma once
#include <functional>
#include <optional>
#include <string>

struct PathUtils {
  static std::string GetAppWritePath(const std::string& p);  // below the app's own folder; p begins with a slash
  static std::string GetParentDir(const std::string& path);  // of any path; empty if it names no folder
};

// Whole files; failures are logged and told by the result.
struct FileUtils {
  static constexpr const char* LOG_TAG = "FileUtils";
  static int SaveFile(const std::string& fullpath, std::string_view content);  // bytes written, or -1
  static std::optional<std::string> ReadFile(const std::string& fullpath);
};

// A local picture, handed over on a later frame: its path once it has proved readable, or else what is wrong with it.
// It lies below the app's own folder, which its path may leave out, or where a file:// address says. An empty path is
// refused at once.
struct LoadDownloadFileUtils {
  using onFileLoaded = std::function<void(const std::string& file, const std::string& error)>;
  static void LoadSprite(std::string path, onFileLoaded callback);
};
