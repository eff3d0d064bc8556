#pragma once
#include <map>
#include <set>

#include "value.h"

// With the setting "log", reports how a server's messages differ from what the client reads:
//
//   > 12:34:56.789 Keys::() room message 50: missing m_quan, m_players[].m_sex; not read m_tip
//
// Create a KeyCheck before a message is read, and call LogKeyDifferences() afterwards. Keys that have been reported for
// the same message before are left out.
class KeyCheck {
 public:
  KeyCheck();
  ~KeyCheck();
  KeyCheck(const KeyCheck&) = delete;
  void LogKeyDifferences(const std::string& message, Reader body);

 private:
  void CollectKeyDifferences(Reader& in, const std::string& path);

  // A message can be read while another one is handled. Then this is the check of the other message.
  KeyCheck* const outer_;
  // The keys that were looked up in each map of the message. The pointer is where the map begins.
  std::map<const char*, std::set<std::string>> wanted_;
  std::set<std::string> missing_, unread_;
};
