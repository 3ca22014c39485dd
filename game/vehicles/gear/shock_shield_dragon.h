// Opens the dragon's mouth while it breathes fire.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "game/core/powerup_type.h"
#include "game/powerups/powerup_state.h"

class Car;
class Description;
class Transform;

class ShockShieldDragon final : public Component {
 public:
  static void Describe(Description& d);

  void OnStart() override;
  void OnDestroy() override;

 private:
  void OnPowerupStateChange(PowerupType type, PowerupState state);

  Ref<Car> _car;
  Ref<Transform> _mouthTransform;
  Vector3 _mouthMovementVector{20, 0, 0};  // Euler degrees of the open mouth
};
