// A flat ring on the ground with a diameter of 1 m. Its texture runs round it once from bottom to top.
#pragma once

#include "engine/render/mesh.h"

class ProgressRing : public Mesh {
 public:
  ProgressRing();
};
