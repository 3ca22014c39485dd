// A flat square of one metre on the ground, filled by one texture: for rings, spots and shadows.
#pragma once

#include "engine/render/mesh.h"

class GroundSquare : public Mesh {
 public:
  GroundSquare();
};
