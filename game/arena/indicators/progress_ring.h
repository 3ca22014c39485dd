// A flat ring on the ground, 1 m across. Its texture runs round it once from bottom to top.
#pragma once

#include "engine/render/mesh.h"

class ProgressRing : public Mesh {
 public:
  ProgressRing();
};
