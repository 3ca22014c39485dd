// Seamless texture of caustics, the net of soft bright lines that waves throw. Used for water (Shader::Water).
#pragma once

#include "engine/render/texture.h"

class Ripples : public Texture {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

 private:
  int _resolution = 128;  // pixels on each side
  int _meshes = 5;        // cells of the net, on each side
  float _width = 0.16f;   // of its lines, in cells
};
