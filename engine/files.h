#pragma once
#include <filesystem>
#include <string>

namespace files {

const std::string& Writable();  // the app's own folder, without a slash at its end

// Written beside and renamed, so that a crash never leaves half a file. Only its owner can read it. Missing folders are
// made. Throws.
void Save(const std::filesystem::path& path, std::string_view content);
std::string Read(const std::filesystem::path& path);  // throws

}  // namespace files
