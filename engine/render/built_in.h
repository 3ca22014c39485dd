// Meshes, textures and materials that need no content. A part of the App.
#pragma once

#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

class App;

class BuiltIn {
 public:
  explicit BuiltIn(App& app);

  Mesh square;  // 1 x 1 around its centre, visible when looking along z; the texture fills it
  Mesh streak;  // the same, lying along z, for Facing::Streak
  Texture white;
  Texture spot;  // round, with a soft edge
  Material spotMaterial, glowMaterial;
};
