// The box that trails a car while a second power-up waits.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "game/core/powerup_type.h"

class Description;
class Transform;
class TransformAnimator;

class QueuedPowerup : public Component {
 public:
  static void Describe(Description& d);

  void Init(Transform& parent, const Vector3& offset, PowerupType type);
  void DestroyMe();  // it stays behind, shrinks and is destroyed

  void OnFrame() override;

 private:
  Routine Vanish();

  Ref<TransformAnimator> _animator;
  float _smoothTime = 4;
  Vector3 _offset{0, 1, -2};  // x and y in world space, z along the direction that it follows
  Vector3 _transformOffset;
  Ref<Transform> _parent;
  Vector3 _direction;
};
