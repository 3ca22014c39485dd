// Lays out a text in a rectangle: breaks lines that are too long, and shrinks letters if it is still too large.
// Translations are often half as long again as the texts that a screen was designed for.
#pragma once

#include <string_view>
#include <vector>

#include "engine/render/font.h"

struct TextRoom {
  Vector2 size;  // of the rectangle; 0: as large as the text needs
  float letterSize = 32;
  TextAlignment alignment = TextAlignment::Centre;
  float level = 0.5f;  // vertical alignment if there is room left: 0 at the bottom, 1 at the top
  bool wraps = false;
};

struct TextBlock {
  std::vector<TextLayout::Letter> letters;  // in units, from the bottom left of the rectangle
  float letterSize = 0;                     // after shrinking
  Vector2 size;                             // of all lines together

  static TextBlock Lay(Font& font, std::string_view text, const TextRoom& room);
};
