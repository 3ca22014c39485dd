// Fits the shadow map to what a view can see.
#pragma once

#include "engine/math/box.h"
#include "engine/math/matrix.h"

struct View;

struct ShadowView {
  Matrix4 clip;    // from the world into the shadow map's clip space
  Matrix4 matrix;  // into its texture coordinates and depth, 0 to 1
  float lift = 0;  // shadow bias: metres by which a surface is raised, so as not to shade itself
};

ShadowView FitShadowView(const View& view, const Vector3& toSun, const Box& lit, int mapSize);
