#include "game/vehicles/queued_powerup.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/core/transform_animator.h"

REGISTER_TYPE(QueuedPowerup)

void QueuedPowerup::Describe(Description& d) { FIELDS(d, QueuedPowerup, _animator, _smoothTime, _offset); }

void QueuedPowerup::Init(Transform& parent, const Vector3& offset, PowerupType) {
  _transformOffset = offset;
  _parent = parent;
}

void QueuedPowerup::OnFrame() {
  if (!_parent) return;
  _direction = Slerp(_direction, _parent->Forward(), GetApp().clock.Delta() * _smoothTime);
  GetTransform().SetPosition(_parent->Position() + _parent->Rotation() * _transformOffset + _direction * _offset.z +
                             Vector3{_offset.x, _offset.y, 0});
}

void QueuedPowerup::DestroyMe() {
  _parent = nullptr;
  Start(Vanish());
}

Routine QueuedPowerup::Vanish() {
  if (_animator) {
    _animator->Play(false);
    co_await Seconds(_animator->TotalTime());
  }
  Destroy(GetObject());
}
