#include "game/core/follow_components.h"

#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/object_tracker.h"

REGISTER_TYPE(ObjectTracker)
REGISTER_TYPE(LaggedTransformFollow)
REGISTER_TYPE(KeepOriginalRotation)
REGISTER_TYPE(SetWorldRotation)

void ObjectTracker::Describe(Description& d) {
  FIELDS(d, ObjectTracker, _offset, _relativeOffset, _cameraOffset, _target);
}

void ObjectTracker::Init(Transform* target, const Vector3& offset) {
  _target = target;
  // The match camera looks along (1, -√2, 1).
  _offset = _originalOffset + offset + Vector3{_cameraOffset, std::sqrt(2.0f) * std::abs(_cameraOffset), _cameraOffset};
}

void ObjectTracker::OnLateFrame() {
  if (!_target) return Init(nullptr, Vector3::Zero);
  GetTransform().SetPosition(_target->Position() + (_relativeOffset ? _target->TransformDirection(_offset) : _offset));
}

void LaggedTransformFollow::Describe(Description& d) {
  using F = LaggedTransformFollow;
  FIELDS(d, F, _smoothTime, _offset, _child, _isRoot);
}

void LaggedTransformFollow::OnStart() {
  if (_child) _child->Init(GetTransform());
}

void LaggedTransformFollow::Init(Transform&) {
  if (_child) _child->UpdateTransform(GetTransform());
}

void LaggedTransformFollow::OnFrame() {
  if (_isRoot && _child) _child->UpdateTransform(GetTransform());
}

void LaggedTransformFollow::UpdateTransform(Transform& parent) {
  Transform& own = GetTransform();
  direction = Slerp(direction, parent.Forward(), GetApp().clock.Delta() * _smoothTime);
  own.SetPosition(parent.Position() + parent.TransformDirection(_offset));
  own.SetForward(direction);
  if (_child) _child->UpdateTransform(own);
}

void KeepOriginalRotation::Describe(Description& d) {
  using K = KeepOriginalRotation;
  FIELDS(d, K, _keepOriginalXRotation, _keepOriginalYRotation, _keepOriginalZRotation);
}

void KeepOriginalRotation::OnStart() {
  const Transform& own = GetTransform();
  _OriginalUp = own.Up();
  _OriginalRight = own.Right();
}

void KeepOriginalRotation::OnFrame() {
  Transform& own = GetTransform();
  if (_keepOriginalXRotation) {
    const Vector3 up = own.InverseTransformDirection(_OriginalUp);
    own.Rotate(Vector3::Right, std::atan2(up.z, up.y) * RadiansToDegrees);
  }
  if (_keepOriginalYRotation) {
    const Vector3 right = own.InverseTransformDirection(_OriginalRight);
    own.Rotate(Vector3::Up, -std::atan2(right.z, right.x) * RadiansToDegrees);
  }
  if (_keepOriginalZRotation) {
    const Vector3 up = own.InverseTransformDirection(_OriginalUp);
    own.Rotate(Vector3::Forward, -std::atan2(up.x, up.y) * RadiansToDegrees);
  }
}

void SetWorldRotation::Describe(Description& d) {
  using S = SetWorldRotation;
  FIELDS(d, S, _worldRotation, _localRotation, _keepOriginalXRotation, _keepOriginalYRotation, _keepOriginalZRotation);
}

void SetWorldRotation::OnLateFrame() {
  const Transform* parent = GetTransform().Parent();
  const Vector3 kept = (parent ? parent->EulerAngles() : Vector3::Zero) + _localRotation;
  GetTransform().SetEulerAngles({_keepOriginalXRotation ? kept.x : _worldRotation.x,
                                 _keepOriginalYRotation ? kept.y : _worldRotation.y,
                                 _keepOriginalZRotation ? kept.z : _worldRotation.z});
}
