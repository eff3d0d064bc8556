#pragma once
#include <string>

// To the activity service, or where an edition has it so to the game server. The window closes once it has arrived.
void SendFeedback(const std::string& content, const std::string& contact);
