#include "game/core/cached_camera_matrix.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/painter.h"

REGISTER_TYPE(CachedCameraMatrix)

namespace {
Matrix4 WorldToClip(const Camera& camera) {
  const View view = camera.GetView();
  return view.projection * view.view;
}
}  // namespace

void CachedCameraMatrix::Describe(Description& d) { d.Order({.late = 20}); }

void CachedCameraMatrix::Store() {
  if (const Camera* camera = GetObject().Find<Camera>()) _worldToClip = WorldToClip(*camera);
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
