// A texture that cameras draw into (Camera::target). White until then.
#pragma once

#include "engine/render/texture.h"

class RenderTexture : public Texture {
 public:
  static void Describe(Description& d);
  RenderTexture(int width = 256, int height = 256);
  void OnLoaded() override { Clear(); }

 private:
  void Clear();
  int _width, _height;
};
