#include "old_client.h"

#include <filesystem>
#include <map>
#include <pugixml.hpp>

#include "core/storage/user_default.h"
#include "engine/config.h"
#include "engine/credentials.h"
#include "engine/files.h"
#include "engine/guard.h"
#include "engine/web.h"
#include "user.h"

namespace old_client {

// Both tokens of the chat app (WeChat) were preferences. They belong to the credentials now.
constexpr const char* kTokens[] = {"AccessToken", "RefreshAccessToken"};
// The player has to accept the new privacy policy. MYDATA repeats USERDATA, and may contain tokens.
constexpr const char* kLeftOut[] = {"lw_is_agreed_privacy", "_qnsdk_is_have_agree", "MYDATA"};

// Android keeps an app's SharedPreferences beside the folder for its files.
static std::filesystem::path PreferencesPath() {
  return std::filesystem::path(files::WritableFolder()).parent_path() / "shared_prefs" /
         (config::Text("old_preferences") + ".xml");
}
static std::filesystem::path BackupPath() { return PreferencesPath().string() + ".bak"; }

static Preferences::Value ReadValue(const pugi::xml_node& entry) {
  const std::string kind = entry.name();
  const pugi::xml_attribute value = entry.attribute("value");
  if (kind == "string") return std::string(entry.text().get());
  if (kind == "float") return value.as_float();
  if (kind == "boolean") return static_cast<int>(value.as_bool());
  return value.as_int();  // int or long
}

// True if keys and texts are percent-encoded, as some engines store them. Then nothing contains a quotation mark, which
// is in each JSON text, or a Chinese letter.
static bool IsPercentEncoded(const std::string& text) {
  return std::ranges::none_of(text,
                              [](unsigned char letter) { return letter == '"' || letter == '{' || letter >= 128; });
}

static std::map<std::string, Preferences::Value> ReadPreferences() {
  std::map<std::string, Preferences::Value> stored;
  // The backup only exists if writing the file was interrupted. Android then uses the backup, too.
  const auto path = std::filesystem::exists(BackupPath()) ? BackupPath() : PreferencesPath();
  if (!std::filesystem::exists(path)) return stored;
  const std::string content = files::Read(path);
  pugi::xml_document document;
  if (const auto result = document.load_buffer(content.data(), content.size()); !result)
    throw std::runtime_error(result.description());
  std::string all;
  for (const pugi::xml_node& entry : document.child("map")) {
    const std::string key = entry.attribute("name").value();
    stored[key] = ReadValue(entry);
    all += key + entry.text().get();
  }
  if (!IsPercentEncoded(all)) return stored;
  std::map<std::string, Preferences::Value> decoded;
  for (auto& [key, value] : stored) {
    if (std::string* const text = std::get_if<std::string>(&value)) *text = web::Unescape(*text);
    decoded[web::Unescape(key)] = std::move(value);
  }
  return decoded;
}

void CopyPreferencesAtFirstStart() try {
  if (config::Text("old_preferences").empty() || Preferences::HaveBeenSaved()) return;
  auto stored = ReadPreferences();
  if (stored.empty()) return;
  for (const char* key : kLeftOut) stored.erase(key);
  for (const char* name : kTokens) {
    const auto token = stored.extract(name);
    const auto* const text = token ? std::get_if<std::string>(&token.mapped()) : nullptr;
    if (text) credentials::Set(name, *text);
  }
  // If the player had used the chat app to sign in, OpenId is his id there.
  if (stored.contains("WX_Uuid") && stored.contains("OpenId")) stored["WX_OpenId"] = stored["OpenId"];
  for (const auto& [key, value] : stored) Preferences::Now().Set(key, value);
  DataMgr::Instance().GetCatch();     // the player's record may contain his tokens
  DataMgr::Instance().UpdateCatch();  // moves them to the credentials
  const auto& me = DataMgr::Instance().m_MyData;
  if (!me) return Preferences::Now().Delete("USERDATA");  // even an unreadable record may contain tokens
  // The login page marks the player's last way to sign in, because any other way leads to another account.
  if (me->loginPt) Preferences::Now().Set("LastLoginPt", me->loginPt);
} catch (const std::exception& error) {
  on_error("the old client's preferences can't be read: " + std::string(error.what()));
}

void DeletePreferences() {
  if (config::Text("old_preferences").empty()) return;
  std::error_code ignored;
  for (const auto& path : {PreferencesPath(), BackupPath()}) std::filesystem::remove(path, ignored);
}

}  // namespace old_client
