// Caches the main camera's matrix of the last frame, since many components project points onto the screen.
#pragma once

#include "engine/math/matrix.h"
#include "engine/object/component.h"

class Camera;
class Description;

class CachedCameraMatrix : public Component {
 public:
  static void Describe(Description& d);

  // x and y go from 0 to 1 across the screen; z stays that of the world.
  Vector3 WorldToViewportPoint(const Vector3& worldPos) const;
  Vector3 ViewportToScreenPoint(const Vector3& point) const;  // pixels; z stays
  Vector3 ScreenToViewportPoint(const Vector3& point) const;
  Vector3 ViewportToWorldPoint(const Vector3& point) const;  // z: the distance from the camera
  // Uses the cached matrix if the camera has one.
  static Vector3 ViewportPoint(const Camera& camera, const Vector3& worldPos);

  void OnCreate() override { Store(); }
  void OnLateFrame() override { Store(); }

 private:
  void Store();
  Matrix4 _worldToClip, _clipToWorld;
  float _near = 0, _far = 1;
  Vector3 _pixels{1, 1, 1};
};
