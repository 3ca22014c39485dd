// Turns the picture of a letter into distances from its outline, which can be drawn sharply at any size.
#pragma once

#include <cstdint>
#include <vector>

struct DistanceField {
  // Pixels around the letter on each side. A distance of so many pixels is the farthest that a byte can tell.
  static constexpr int Border = 8;

  int width = 0, height = 0;
  std::vector<uint8_t> pixels;  // 128 on the outline, more inside; rows from the top down like the letter's

  // coverage: 0 to 255 for each pixel, rows `pitch` bytes apart.
  static DistanceField Of(const uint8_t* coverage, int width, int height, int pitch);
};
