#pragma once
#include <string>

// Opens the customer service's chat in the browser. `opened_from` is the page from which the player has opened it.
void StartSupportChat(const std::string& opened_from);
std::string SupportChatUrl(const std::string& opened_from);
