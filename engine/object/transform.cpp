#include "engine/object/transform.h"

#include <cmath>

#include "engine/object/scene_object.h"

namespace {

float Divided(float a, float b) { return b == 0 ? 0 : a / b; }
Vector3 Divided(const Vector3& a, const Vector3& b) {
  return {Divided(a.x, b.x), Divided(a.y, b.y), Divided(a.z, b.z)};
}

}  // namespace

Transform* Transform::Parent() const { return _object._parent ? &_object._parent->_transform : nullptr; }

// ---- Local

Vector3 Transform::LocalEulerAngles() const { return ToEuler(_localRotation); }

void Transform::SetLocalPosition(const Vector3& position) { SetLocalPose(position, _localRotation); }
void Transform::SetLocalRotation(const Quaternion& rotation) { SetLocalPose(_localPosition, rotation); }

void Transform::SetLocalPose(const Vector3& position, const Quaternion& rotation) {
  if (TakeLocalPose(position, rotation)) Changed();
}

bool Transform::TakeLocalPose(const Vector3& position, const Quaternion& rotation) {
  // Renormalises: rotations that are read, multiplied and written back again and again drift away from length 1.
  const bool isUnit = std::abs(Dot(rotation, rotation) - 1) < 1e-6f;
  const Quaternion unit = isUnit ? rotation : Normalised(rotation);
  if (position == _localPosition && unit == _localRotation) return false;
  _localPosition = position;
  _localRotation = unit;
  return true;
}

void Transform::SetLocalScale(const Vector3& scale) {
  if (scale == _localScale) return;
  _localScale = scale;
  Changed();
}

void Transform::SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::FromEuler(degrees)); }

// ---- World

void Transform::Compute() const {
  if (const Transform* parent = Parent()) {
    parent->Update();
    _rotation = parent->_rotation * _localRotation;
    _scale = ::Scale(parent->_scale, _localScale);
    _position = parent->_position + parent->_rotation * ::Scale(parent->_scale, _localPosition);
  } else {
    _position = _localPosition;
    _rotation = _localRotation;
    _scale = _localScale;
  }
  _state = State::UpToDate;
}

void Transform::Changed() {
  if (_state == State::Told) return;
  _state = State::Told;
  if (_object._moveListeners > 0) _object.TellMoved();
  for (SceneObject* child : _object._children) child->_transform.Changed();
}

void Transform::Carried() {
  if (_state != State::UpToDate) return;
  _state = _object._riders > 0 ? State::Carried : State::Told;
  if (_object._moveListeners > _object._riders) _object.TellMoved();
  for (SceneObject* child : _object._children) {
    child->_transform.Carried();
    // An OnMoved call may read its pose at once, which also brings this one up to date.
    if (_state == State::Told && child->_transform._state != State::Told) _state = State::Carried;
  }
}

Vector3 Transform::EulerAngles() const { return ToEuler(Rotation()); }

void Transform::SetPosition(const Vector3& position) {
  const Transform* parent = Parent();
  SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
  const Transform* parent = Parent();
  SetLocalRotation(parent ? Inverse(parent->Rotation()) * rotation : rotation);
}

void Transform::SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::FromEuler(degrees)); }

void Transform::SetPose(const Vector3& position, const Quaternion& rotation) {
  const Transform* parent = Parent();
  if (!parent) return SetLocalPose(position, rotation);
  SetLocalPose(parent->InverseTransformPoint(position), Inverse(parent->Rotation()) * rotation);
}

void Transform::Carry(const Vector3& position, const Quaternion& rotation) {
  const Transform* parent = Parent();
  const bool hasMoved =
      parent ? TakeLocalPose(parent->InverseTransformPoint(position), Inverse(parent->Rotation()) * rotation)
             : TakeLocalPose(position, rotation);
  if (hasMoved) Carried();
}

void Transform::SetScale(const Vector3& scale) {
  const Transform* parent = Parent();
  SetLocalScale(parent ? Divided(scale, parent->Scale()) : scale);
}

// ---- Directions and points

Vector3 Transform::Forward() const { return Rotation() * Vector3::Forward; }
Vector3 Transform::Right() const { return Rotation() * Vector3::Right; }
Vector3 Transform::Up() const { return Rotation() * Vector3::Up; }

void Transform::SetForward(const Vector3& direction) {
  if (Normalised(direction) != Vector3::Zero) SetRotation(Quaternion::LookRotation(direction));
}

void Transform::SetUp(const Vector3& direction) {
  SetRotation(Quaternion::FromToRotation(Up(), direction) * Rotation());
}

void Transform::Rotate(const Vector3& axis, float degrees, Space space) {
  const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
  if (space == Space::Self) {
    SetLocalRotation(_localRotation * turn);
  } else {
    SetRotation(turn * Rotation());
  }
}

Vector3 Transform::TransformPoint(const Vector3& local) const {
  Update();
  return _position + _rotation * ::Scale(_scale, local);
}

Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
  Update();
  return Divided(Inverse(_rotation) * (world - _position), _scale);
}

Vector3 Transform::TransformDirection(const Vector3& local) const { return Rotation() * local; }
Vector3 Transform::InverseTransformDirection(const Vector3& world) const { return Inverse(Rotation()) * world; }

Matrix4 Transform::LocalToWorld() const {
  Update();
  return Matrix4::TRS(_position, _rotation, _scale);
}
