// Markup in texts: <color=#FFC800>, <color=red>, <b>, <s>, closed by </color>, </b>, </s>. A tag that is never closed
// holds to the end; unknown ones are shown as written.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/colour.h"

struct TextStyle {
  std::optional<Colour> colour;  // if empty, the text's own
  bool isBold = false, isStruck = false;
};

struct RichText {
  struct Span {
    size_t first;  // index of its first byte in the text
    TextStyle style;
  };

  static RichText Read(std::string_view marked);
  static std::string Literal(std::string_view text);  // escapes a text, to put it into one with markup
  const TextStyle& StyleAt(size_t byte) const;

  std::string text;         // without the markup
  std::vector<Span> spans;  // the first one begins with the text
};

// Finds the first run of digits and other number characters, of any script. As indices of bytes; both 0 without one.
struct TextRun {
  size_t first = 0, end = 0;
};
TextRun FirstNumber(std::string_view text);
