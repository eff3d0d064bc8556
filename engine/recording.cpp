#include "recording.h"

static std::string Bytes(uint32_t number, int count) {
  std::string bytes;
  for (int i = 0; i < count; ++i) bytes += static_cast<char>(number >> 8 * i);
  return bytes;
}

std::string ToFile(const Recording& recording) {
  const auto& [channels, rate, bits, samples] = recording;
  const auto size = static_cast<uint32_t>(samples.size());
  return "RIFF" + Bytes(36 + size, 4) + "WAVEfmt " + Bytes(16, 4) + Bytes(1, 2) + Bytes(channels, 2) + Bytes(rate, 4) +
         Bytes(recording.Second(), 4) + Bytes(channels * bits / 8, 2) + Bytes(bits, 2) + "data" + Bytes(size, 4) +
         std::string(samples);
}

static uint32_t Number(std::string_view bytes) {
  uint32_t number = 0;
  for (size_t i = bytes.size(); i-- > 0;) number = number << 8 | static_cast<uint8_t>(bytes[i]);
  return number;
}

static bool IsUsual(const Recording& recording) {
  const auto& [channels, rate, bits, samples] = recording;
  return (channels == 1 || channels == 2) && rate >= 8000 && rate <= 48000 && (bits == 8 || bits == 16);
}

std::optional<Recording> ReadRecording(std::string_view file) {
  if (!file.starts_with("RIFF")) return {};
  Recording recording;
  for (size_t at = 12; at + 8 <= file.size();) {
    const std::string_view kind = file.substr(at, 4), part = file.substr(at + 8, Number(file.substr(at + 4, 4)));
    if (kind == "data") {
      recording.samples = part;
      break;
    }
    const bool is_plain = part.size() >= 16 && Number(part.substr(0, 2)) == 1;
    if (kind == "fmt " && is_plain)
      recording = {Number(part.substr(2, 2)), Number(part.substr(4, 4)), Number(part.substr(14, 2)), {}};
    at += 8 + part.size() + part.size() % 2;
  }
  return IsUsual(recording) ? std::optional(recording) : std::nullopt;
}
