// A picture of the light that waves throw: a net of soft bright lines, without a seam where it repeats. Water is drawn
// with it (Shader::Water).
#pragma once

#include "engine/render/texture.h"

class Ripples : public Texture {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

 private:
  int _resolution = 128;  // pixels on each side
  int _meshes = 5;        // of the net, on each side
  float _width = 0.16f;   // of its lines, in parts of a mesh
};
