// A camera's view of the world, for the renderer.
#pragma once

#include <cstdint>

#include "engine/math/colour.h"
#include "engine/math/matrix.h"

struct View {
  Vector3 position;
  Quaternion rotation;
  Matrix4 view, projection;
  bool hasPerspective = false;
  float halfWidth = 1, halfHeight = 1;  // of the visible area; with perspective, at a distance of 1
  float near = 0, far = 1;
  uint32_t mask = 0xffffffff;
  bool clears = true, hasBackdrop = false;  // a backdrop clears too
  Colour clearColour;
  bool seesLight = false;  // Camera::seesLight
};
