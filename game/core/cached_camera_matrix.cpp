#include "game/core/cached_camera_matrix.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/render/view.h"

REGISTER_TYPE(CachedCameraMatrix)

void CachedCameraMatrix::Describe(Description& d) { d.Order({.late = 20}).ForShow(); }

void CachedCameraMatrix::Store() {
  const Camera* camera = GetObject().Find<Camera>();
  if (!camera) return;
  const View view = camera->GetView();
  _worldToClip = view.projection * view.view;
  _clipToWorld = Inverse(_worldToClip);
  _near = view.near;
  _far = view.far;
  const Screen& screen = GetApp().Part<Screen>();
  _pixels = {static_cast<float>(screen.Width()), static_cast<float>(screen.Height()), 1};
}

Vector3 CachedCameraMatrix::ViewportToScreenPoint(const Vector3& point) const { return Scale(point, _pixels); }

Vector3 CachedCameraMatrix::ScreenToViewportPoint(const Vector3& point) const {
  return {point.x / _pixels.x, point.y / _pixels.y, point.z};
}

Vector3 CachedCameraMatrix::ViewportToWorldPoint(const Vector3& point) const {
  return ProjectPoint(_clipToWorld, {2 * point.x - 1, 2 * point.y - 1, (2 * point.z - _near - _far) / (_far - _near)});
}

Vector3 CachedCameraMatrix::WorldToViewportPoint(const Vector3& worldPos) const {
  const Vector4 clip = _worldToClip * Vector4{worldPos.x, worldPos.y, worldPos.z, 1};
  if (clip.w == 0) return Vector3::Zero;
  return {(clip.x / clip.w + 1) / 2, (clip.y / clip.w + 1) / 2, worldPos.z};
}

Vector3 CachedCameraMatrix::ViewportPoint(const Camera& camera, const Vector3& worldPos) {
  const auto* cached = camera.GetObject().Find<CachedCameraMatrix>();
  return cached ? cached->WorldToViewportPoint(worldPos) : camera.WorldToViewport(worldPos);
}
