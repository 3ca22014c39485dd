#include "game/effects/screen_indicator.h"

#include <algorithm>
#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "game/core/cached_camera_matrix.h"
#include "game/core/space_utils.h"

REGISTER_TYPE(ScreenIndicator)

void ScreenIndicator::Describe(Description& d) {
  FIELDS(d, ScreenIndicator, _indicator, _indicatorBounds, _marginInsideScreen, _heightOffset, _projectedZ,
         _showOffscreen, _alwaysShowIndicator, _target, _planeCentre, _trackAll, _display, _showDisplayOffScreen);
  d.Order({.late = 30}).ForShow();  // after the camera has moved
}

Camera* ScreenIndicator::GetCamera() const { return GetApp().Part<Graphics>().MainCamera(); }

bool ScreenIndicator::InsideScreen() const {
  const Camera* camera = GetCamera();
  if (!_target || !camera) return false;
  const Vector3 seen = CachedCameraMatrix::ViewportPoint(*camera, _target->Position() + Vector3::Up * _heightOffset);
  const float least = _marginInsideScreen, most = 1 - _marginInsideScreen;
  return seen.x > least && seen.x < most && seen.y > least && seen.y < most;
}

Vector3 ScreenIndicator::GetClampedViewPos() {
  const Camera* camera = GetCamera();
  if (!_target || !camera) return _lastViewPos;
  const Vector3 seen = CachedCameraMatrix::ViewportPoint(*camera, _target->Position() + Vector3::Up * _heightOffset);
  _lastViewPos = {seen.x, seen.y, _projectedZ};
  if (!_trackingEnabled) return _lastViewPos;
  // Clamps it along the line from the centre of the screen, so that arrows don't gather in the corners.
  const Vector3 middle{0.5f, 0.5f, _projectedZ}, way = _lastViewPos - middle;
  const float right = way.x > 0 ? _indicatorBounds.y - 0.5f : 0.5f - _indicatorBounds.x;
  const float up = way.y > 0 ? _indicatorBounds.w - 0.5f : 0.5f - _indicatorBounds.z;
  const float beyond = std::max({1.0f, std::fabs(way.x) / right, std::fabs(way.y) / up});
  return _lastViewPos = middle + way / beyond;
}

Vector3 ScreenIndicator::GetClampedWorldPos() {
  const Camera* camera = GetCamera();
  return camera ? camera->ViewportToWorld(GetClampedViewPos()) : _lastViewPos;
}

Vector3 ScreenIndicator::GetWorldCentrePoint() const {
  const Camera* camera = GetCamera();
  if (!camera) return {};
  const Transform& eye = camera->GetTransform();
  float distance = 0;
  Utils::RaycastPlane(Vector3::Up, 0, eye.Position(), eye.Forward(), distance);
  return eye.Position() + eye.Forward() * distance;
}

Vector3 ScreenIndicator::GetObjectPointOnPlane() const {
  return _target ? VectorExtensions::GetOnYPlane(_target->Position(), _planeCentre.y) : Vector3::Zero;
}

void ScreenIndicator::OnLateFrame() {
  if (!_trackingEnabled) return;
  const bool isInside = InsideScreen();
  (_trackAll ? GetTransform() : *_indicator).SetPosition(GetClampedWorldPos());
  _indicator->Object().SetActive(isInside ? _alwaysShowIndicator : _showOffscreen);
  const Vector3 outwards = GetObjectPointOnPlane() - GetWorldCentrePoint();
  if (isInside) {
    _indicator->SetRotation(Quaternion::FromEuler({90, 180, 0}));
  } else if (outwards != Vector3::Zero) {
    _indicator->SetRotation(Quaternion::LookRotation(outwards));
  }
  if (_display) _display->SetActive(isInside || (_showOffscreen && _showDisplayOffScreen));
}

void ScreenIndicator::OnDisable() {
  _target = nullptr;
  _trackingEnabled = true;
  GetTransform().SetPosition({});
  GetObject().SetActive(false);
}
