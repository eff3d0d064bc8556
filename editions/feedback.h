#pragma once
#include <string>

// To the activity service, or where an edition has it so to the game server. The window closes
// once the service has taken it; the game server is not waited for.
void SendFeedback(const std::string& content, const std::string& contact);
