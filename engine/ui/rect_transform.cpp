#include "engine/ui/rect_transform.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"

namespace {

Vector2 Flat(const Vector3& v) { return {v.x, v.y}; }

}  // namespace

void RectTransform::Describe(Description& d) {
  using T = RectTransform;
  d.Field("anchorMin", &T::_anchorMin).Field("anchorMax", &T::_anchorMax).Field("pivot", &T::_pivot);
  d.Field("anchoredPosition", &T::_anchored).Field("sizeDelta", &T::_sizeDelta);
  d.Order({.create = -200});  // the creation calls of others find every rectangle in its place
}
REGISTER_TYPE(RectTransform)

void RectTransform::SetAnchors(const Vector2& min, const Vector2& max) {
  if (min == _anchorMin && max == _anchorMax) return;
  _anchorMin = min;
  _anchorMax = max;
  Place();
}

void RectTransform::SetPivot(const Vector2& pivot) {
  if (pivot == _pivot) return;
  _pivot = pivot;
  Place();
}

void RectTransform::SetSizeDelta(const Vector2& size) {
  if (size == _sizeDelta) return;
  _sizeDelta = size;
  Place();
}

Vector2 RectTransform::AnchoredPosition() const {
  const Vector2 local = Flat(GetTransform().LocalPosition());
  return local == _placed ? _anchored : local - _origin;
}

void RectTransform::SetAnchoredPosition(const Vector2& position) {
  _anchored = position;
  _placed = _origin + position;
  GetTransform().SetLocalPosition({_placed.x, _placed.y, GetTransform().LocalPosition().z});
}

bool RectTransform::Contains(const Vector2& local) const {
  const Vector2 from = local - _min;
  return from.x >= 0 && from.y >= 0 && from.x <= _size.x && from.y <= _size.y;
}

void RectTransform::OnMoved() {
  if (GetObject().Parent() != _parent) Place();
}

void RectTransform::Place() {
  const SceneObject* parent = GetObject().Parent();
  const RectTransform* around = parent ? parent->Find<RectTransform>() : nullptr;
  const Vector2 room = around ? around->_size : Vector2::Zero, corner = around ? around->_min : Vector2::Zero;
  const Vector2 anchor = _anchorMin + Scale(_anchorMax - _anchorMin, _pivot);
  const Vector2 origin = corner + Scale(room, anchor);
  const bool isFirst = !std::exchange(_isPlaced, true);
  if (isFirst) _origin = origin;  // where the object was put before, it stays
  const Vector2 anchored = AnchoredPosition();
  _parent = parent;
  _origin = origin;
  SetAnchoredPosition(anchored);

  const Vector2 size = Scale(room, _anchorMax - _anchorMin) + _sizeDelta, min = -Scale(_pivot, size);
  if (!isFirst && size == _size && min == _min) return;
  _size = size;
  _min = min;
  for (const SceneObject* child : GetObject().Children()) {
    if (auto* below = child->Find<RectTransform>()) below->Place();
  }
}

std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, const Vector2& screenPoint, const Camera* camera) {
  const Transform& plane = rectangle.GetTransform();
  if (!camera || plane.Scale().x == 0 || plane.Scale().y == 0) return std::nullopt;
  const Vector3 eye = camera->ScreenToWorld({screenPoint.x, screenPoint.y, 0});
  const Vector3 sight = camera->ScreenToWorld({screenPoint.x, screenPoint.y, 1}) - eye;
  const float slope = Dot(sight, plane.Forward());
  if (std::abs(slope) < 1e-6f) return std::nullopt;
  const float distance = Dot(plane.Position() - eye, plane.Forward()) / slope;
  if (distance < 0) return std::nullopt;
  return Flat(plane.InverseTransformPoint(eye + sight * distance));
}
