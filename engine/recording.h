#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What a microphone hears, as a plain WAV file.
struct Recording {
  uint32_t channels = 1, rate = 0, bits = 16;
  std::string_view samples;                                       // of the file that it was read from
  uint32_t Second() const { return rate * channels * bits / 8; }  // in bytes
};
std::string ToFile(const Recording& recording);

// None: it is something else, or packed, so that a few bytes may hold hours.
std::optional<Recording> ReadRecording(std::string_view file);
