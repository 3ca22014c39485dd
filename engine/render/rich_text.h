// Texts with marks: <color=#FFC800>, <color=red>, <b>, <s>, and </color>, </b>, </s> behind what they hold for. One
// that is never closed holds to the end; what is no mark stays as it is written.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/colour.h"

struct TextStyle {
  std::optional<Colour> colour;  // none: the text's own
  bool isBold = false, isStruck = false;
};

struct RichText {
  struct Span {
    size_t first;  // place of its first byte in the text
    TextStyle style;
  };

  static RichText Read(std::string_view marked);
  static std::string Literal(std::string_view text);  // within a marked text: no marks are read in it
  const TextStyle& StyleAt(size_t byte) const;

  std::string text;         // without the marks
  std::vector<Span> spans;  // the first one begins with the text
};

// The first run of digits and other signs for numbers, of any script, as places of bytes; none: both are 0.
struct TextRun {
  size_t first = 0, end = 0;
};
TextRun FirstNumber(std::string_view text);
