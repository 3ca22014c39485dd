#include "engine/ui/rect_transform.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/camera.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/canvases.h"
#include "engine/ui/layout.h"
#include "engine/ui/screen_element.h"

namespace {

Vector2 Flat(const Vector3& v) { return {v.x, v.y}; }

}  // namespace

void RectTransform::Describe(Description& d) {
  using T = RectTransform;
  d.Field("anchorMin", &T::_anchorMin).Field("anchorMax", &T::_anchorMax).Field("pivot", &T::_pivot);
  d.Field("anchoredPosition", &T::_anchored).Field("sizeDelta", &T::_sizeDelta);
  d.Order({.create = -200});  // creation callbacks of others find every rectangle in its place
}
REGISTER_TYPE(RectTransform)

// ---- Its settings

void RectTransform::SetAnchors(const Vector2& min, const Vector2& max) {
  if (min == _anchorMin && max == _anchorMax) return;
  _anchorMin = min;
  _anchorMax = max;
  Resized();
}

void RectTransform::SetPivot(const Vector2& pivot) {
  if (pivot == _pivot) return;
  _pivot = pivot;
  Resized();
}

void RectTransform::SetSizeDelta(const Vector2& size) {
  if (size == _sizeDelta) return;
  _sizeDelta = size;
  Resized();
}

Vector2 RectTransform::AnchoredPosition() const {
  Update();
  const Vector2 local = Flat(GetTransform().LocalPosition());
  return local == _placed ? _anchored : local - _origin;
}

void RectTransform::SetAnchoredPosition(const Vector2& position) {
  Update();
  _anchored = position;
  _placed = _origin + position;
  GetTransform().SetLocalPosition({_placed.x, _placed.y, GetTransform().LocalPosition().z});
}

bool RectTransform::Contains(const Vector2& local) const {
  const Vector2 from = local - Min();
  return from.x >= 0 && from.y >= 0 && from.x <= _size.x && from.y <= _size.y;
}

Vector2 RectTransform::WantedSize(float width) const {
  Vector2 size{width > 0 ? width : _sizeDelta.x, _sizeDelta.y};
  for (const SizeRule* rule : GetParts().rules) rule->Apply(size);
  return size;
}

const RectTransform::Parts& RectTransform::GetParts() const {
  const auto& components = GetObject().Components();
  if (_parts.seen == components.size()) return _parts;
  _parts = {.seen = components.size()};
  for (auto& component : components) {
    if (auto* rule = dynamic_cast<SizeRule*>(component.get())) _parts.rules.push_back(rule);
    if (auto* layout = dynamic_cast<Layout*>(component.get())) _parts.layout = layout;
    if (auto* group = dynamic_cast<CanvasGroup*>(component.get())) _parts.group = group;
    if (auto* clip = dynamic_cast<ClipArea*>(component.get())) _parts.clip = clip;
    _parts.isOnTop |= dynamic_cast<OnTop*>(component.get()) != nullptr;
    if (auto* element = dynamic_cast<ScreenElement*>(component.get())) _parts.elements.push_back(element);
  }
  return _parts;
}

// ---- Its place

void RectTransform::OnCreate() {
  Resized();
  Update();
}

void RectTransform::Resized() { GetApp().Part<Canvases>().CountSize(); }

void RectTransform::OnMoved() {
  ++_changes;
  Canvases& canvases = GetApp().Part<Canvases>();
  if (canvases._isPlacing) return;
  if (GetObject().Parent() != _parent && _isPlaced) {  // keeps its anchored position in the new parent
    canvases.CountSize();
    Place();
  }
  canvases.CountLook();
}

void RectTransform::Update() const {
  // Inactive objects don't report their changes.
  if (_upToDateAt == GetApp().Part<Canvases>().Sizes() && GetObject().IsActiveInScene()) return;
  const_cast<RectTransform*>(this)->Place();
}

void RectTransform::Place() {
  Canvases& canvases = GetApp().Part<Canvases>();
  const SceneObject* parent = GetObject().Parent();
  const RectTransform* around = parent ? parent->Find<RectTransform>() : nullptr;
  if (around) around->Update();
  const bool hasSlot = around && _slotOf == around && _slotAt == canvases.Sizes();
  Vector2 size, origin;
  if (hasSlot) {
    size = _slotSize;
    origin = _slotMin + Scale(_pivot, size);
  } else {
    const Vector2 room = around ? around->_size : Vector2::Zero, corner = around ? around->_min : Vector2::Zero;
    size = Scale(room, _anchorMax - _anchorMin) + _sizeDelta;
    for (const SizeRule* rule : GetParts().rules) rule->Apply(size);
    origin = corner + Scale(room, _anchorMin + Scale(_anchorMax - _anchorMin, _pivot));
  }
  if (!std::exchange(_isPlaced, true)) _origin = origin;  // the object stays where it was put before
  const Vector2 local = Flat(GetTransform().LocalPosition());
  const Vector2 anchored = local == _placed ? _anchored : local - _origin;

  _upToDateAt = canvases.Sizes();
  _parent = parent;
  _origin = origin;
  _changes += size != _size;
  _size = size;
  _min = -Scale(_pivot, size);
  _anchored = anchored;
  _placed = origin + anchored;
  const bool wasPlacing = std::exchange(canvases._isPlacing, true);
  GetTransform().SetLocalPosition({_placed.x, _placed.y, GetTransform().LocalPosition().z});
  canvases._isPlacing = wasPlacing;

  const Layout* layout = GetParts().layout;
  if (!layout || !layout->IsEnabled()) return;
  for (const Layout::Slot& slot : layout->Arrange(_min, _size)) {
    slot.child->_slotMin = slot.min;
    slot.child->_slotSize = slot.size;
    slot.child->_slotOf = this;
    slot.child->_slotAt = _upToDateAt;
  }
}

std::optional<Vector2> ScreenToLocal(const RectTransform& rectangle, const Vector2& screenPoint, const Camera* camera) {
  rectangle.Update();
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
