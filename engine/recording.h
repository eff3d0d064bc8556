#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What a microphone hears, as a plain WAV file.
struct Recording {
  uint32_t channels = 1, rate = 0, bits = 16;
  std::string_view samples;                                       // somebody else keeps their bytes
  uint32_t Second() const { return rate * channels * bits / 8; }  // in bytes
};
std::string ToFile(const Recording& recording);

// None: it is no plain WAV file of a usual rate. A few bytes of another could hold hours.
std::optional<Recording> ReadRecording(std::string_view file);
