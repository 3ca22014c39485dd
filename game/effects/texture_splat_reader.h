// Reads a splat map: a picture of the ground from above whose four channels are the weights of four surfaces. The unit
// square of its object covers the ground.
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

  // Bilinear interpolation; x and z from 0 to 1 across the picture.
  Weights GetWeightsBilinear(float x, float z) const;

  void OnCreate() override;

 private:
  Ref<Texture> _splatMap;
  int readResolution = 8;  // pixels per stored cell
  std::vector<Weights> _pixels;
  int _columns = 0, _rows = 0;
};
