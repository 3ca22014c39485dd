#include "engine/math/colour.h"

#include <charconv>
#include <cstdint>
#include <cstdio>

std::optional<Colour> Colour::FromHex(std::string_view text) {
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
  uint32_t bits = 0;
  auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  if (text.size() == 7) bits = bits << 8 | 0xff;
  auto part = [bits](int shift) { return static_cast<float>(bits >> shift & 0xff) / 255; };
  return Colour{part(24), part(16), part(8), part(0)};
}

std::string ToHex(const Colour& colour) {
  auto part = [](float value) { return RoundToInt(Clamp01(value) * 255); };
  char text[10];
  int length = std::snprintf(text, sizeof text, "#%02X%02X%02X%02X", part(colour.r), part(colour.g), part(colour.b),
                             part(colour.a));
  return {text, text + (part(colour.a) == 255 ? 7 : length)};
}
