// Where the sun must look to see all that throws shadows into a view.
#pragma once

#include "engine/math/box.h"
#include "engine/math/matrix.h"

struct View;

struct ShadowView {
  Matrix4 clip;    // from the world into the shadow map's clip space
  Matrix4 matrix;  // the same, from 0 to 1
  float lift = 0;  // metres by which a surface must be raised so as not to shade itself
};

ShadowView FitShadowView(const View& view, const Vector3& toSun, const Box& lit, int mapSize);
