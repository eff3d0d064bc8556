#pragma once
#include <string>

// Tokens and the like: in the system's secret service, or, where none takes them or LANWAN_DATA names a folder, in a
// file that only its owner can read. Where neither takes them, they last until the program ends.
namespace credentials {

std::string Get(const std::string& name);                      // empty: there is none
bool Set(const std::string& name, const std::string& secret);  // empty: forget it. False: it could not be stored

}  // namespace credentials
