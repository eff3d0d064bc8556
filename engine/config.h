#pragma once
#include <string>
#include <vector>

// What a build or a machine decides: hosts, ports, keys, switches. assets/settings.json has harmless values, and the
// file that LANWAN_SETTINGS names overrides them key by key. Asking for a key that is in neither is an error.
namespace config {

std::string Text(const std::string& key);
std::string Text(const std::string& key, const std::string& edition);  // "key_Edition" where there is one, else "key"
std::vector<std::string> List(const std::string& key);
int Number(const std::string& key);
bool Flag(const std::string& key);
void Set(const std::string& key, const std::string& json);  // by tests: where their servers are, and switches

}  // namespace config
