#include "engine/render/camera.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/atmosphere.h"
#include "engine/render/graphics.h"
#include "engine/render/render_texture.h"
#include "engine/render/screen.h"
#include "engine/render/view.h"

void Camera::Describe(Description& d) {
  FIELDS(d, Camera, isMain, orthographic, size, fieldOfView, widthAspect, leastAspect, near, far, target, atmosphere,
         mask, depth, clearing, clearColour);
}
REGISTER_TYPE(Camera)

void Camera::OnCreate() {
  if (atmosphere) GetApp().Part<Graphics>().Reserve(*atmosphere);
}
void Camera::OnEnable() { GetApp().Part<Graphics>()._cameras.push_back(this); }
void Camera::OnDisable() { std::erase(GetApp().Part<Graphics>()._cameras, this); }

float Camera::Aspect() const {
  if (target) return static_cast<float>(target->Width()) / static_cast<float>(target->Height());
  const Screen& screen = GetApp().Part<Screen>();
  return static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
}

float Camera::HalfHeightAt(float distance) const {
  const float height = orthographic ? size : distance * std::tan(fieldOfView / 2 * DegreesToRadians);
  constexpr float Phone = 9.0f / 16;
  const float aspect = Aspect() < 1 ? std::min(Aspect(), Phone) : Aspect();
  if (leastAspect > aspect) return height * leastAspect / aspect;
  return widthAspect > 0 ? height * widthAspect / Aspect() : height;
}

Vector2 Camera::HalfSizeAt(float distance) const {
  const float height = HalfHeightAt(distance);
  return {height * Aspect(), height};
}

Vector3 Camera::WorldToViewport(const Vector3& world) const {
  const Vector3 seen = Inverse(GetTransform().Rotation()) * (world - GetTransform().Position());
  const Vector2 half = HalfSizeAt(seen.z);
  if (half.x == 0 || half.y == 0) return {0.5f, 0.5f, seen.z};
  return {(seen.x / half.x + 1) / 2, (seen.y / half.y + 1) / 2, seen.z};
}

Vector3 Camera::ViewportToWorld(const Vector3& viewport) const {
  const Vector2 half = HalfSizeAt(viewport.z);
  const Vector3 seen{(2 * viewport.x - 1) * half.x, (2 * viewport.y - 1) * half.y, viewport.z};
  return GetTransform().Position() + GetTransform().Rotation() * seen;
}

Vector3 Camera::WorldToScreen(const Vector3& world) const {
  const Screen& screen = GetApp().Part<Screen>();
  return Scale(WorldToViewport(world), {static_cast<float>(screen.Width()), static_cast<float>(screen.Height()), 1});
}

Vector3 Camera::ScreenToWorld(const Vector3& point) const {
  const Screen& screen = GetApp().Part<Screen>();
  return ViewportToWorld(
      {point.x / static_cast<float>(screen.Width()), point.y / static_cast<float>(screen.Height()), point.z});
}

View Camera::GetView() const {
  View view;
  view.position = GetTransform().Position();
  view.rotation = GetTransform().Rotation();
  view.view = Matrix4::View(view.position, view.rotation);
  const float height = HalfHeightAt(1);
  view.projection = orthographic ? Matrix4::Orthographic(height, Aspect(), near, far)
                                 : Matrix4::Perspective(2 * std::atan(height) * RadiansToDegrees, Aspect(), near, far);
  view.hasPerspective = !orthographic;
  view.halfWidth = height * Aspect();
  view.halfHeight = height;
  view.near = near;
  view.far = far;
  view.mask = mask.bits;
  view.seesLight = seesLight;
  view.clears = clearing != Clearing::Nothing;
  view.hasBackdrop = clearing == Clearing::Backdrop;
  view.clearColour = clearColour;
  return view;
}
