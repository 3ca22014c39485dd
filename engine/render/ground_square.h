// One metre of flat ground, filled by one picture: for rings, spots and shadows that lie on it.
#pragma once

#include "engine/render/mesh.h"

class GroundSquare : public Mesh {
 public:
  GroundSquare();
};
