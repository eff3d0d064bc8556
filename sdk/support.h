#pragma once
#include <string>

// The customer service's chat, in the browser. It is told who asks, and from where.
void StartSupportChat(const std::string& source);
std::string SupportChatUrl(const std::string& source);
