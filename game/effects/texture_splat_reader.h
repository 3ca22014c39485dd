// What the ground of a level is made of, by a picture seen from above: each of its four channels weighs one surface.
// Its object covers the painted ground with its unit square.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/object/component.h"
#include "engine/render/texture.h"

class Description;

class TextureSplatReader : public Component {
 public:
  static void Describe(Description& d);
  using Weights = std::array<uint8_t, 4>;  // red, green, blue, opacity

  // 0 to 1 across the picture.
  Weights GetWeightsBilinear(float x, float z) const;

  void OnCreate() override;

 private:
  Ref<Texture> _splatMap;
  int readResolution = 8;  // pixels of the picture for each cell that is kept
  std::vector<Weights> _pixels;
  int _columns = 0, _rows = 0;
};
