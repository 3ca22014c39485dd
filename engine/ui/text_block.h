// A text laid out in a rectangle: broken into lines where it is too long, and made smaller where it is still too large.
// Texts of other languages are often half as long again as those
// that a screen was drawn for.
#pragma once

#include <string_view>
#include <vector>

#include "engine/render/font.h"

struct TextRoom {
  Vector2 size;  // of the rectangle; 0: as much as the text wants
  float letterSize = 32;
  TextAlignment alignment = TextAlignment::Centre;
  float level = 0.5f;  // where the lines stand when there is more room: 0 at the bottom, 1 at the top
  bool wraps = false;
};

struct TextBlock {
  std::vector<TextLayout::Letter> letters;  // in units, from the bottom left of the rectangle
  float letterSize = 0;                     // as it has become
  Vector2 size;                             // of all lines together

  static TextBlock Lay(Font& font, std::string_view text, const TextRoom& room);
};
