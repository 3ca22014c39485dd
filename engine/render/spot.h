// The soft round spot that particles are unless they have a mesh. A part of the App.
#pragma once

#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

class App;

class Spot {
 public:
  explicit Spot(App& app);
  static Mesh& SharedMesh(App& app);
  static Material& SharedMaterial(App& app);

 private:
  Mesh _mesh;
  Texture _texture;
  Material _material;
};
