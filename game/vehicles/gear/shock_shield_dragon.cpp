#include "game/vehicles/gear/shock_shield_dragon.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/time/tween.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(ShockShieldDragon)

void ShockShieldDragon::Describe(Description& d) {
  FIELDS(d, ShockShieldDragon, _car, _mouthTransform, _mouthMovementVector);
}

void ShockShieldDragon::OnStart() {
  if (_car) _car->onCurrentPowerupStateChange.Add({this, &ShockShieldDragon::OnPowerupStateChange});
}

void ShockShieldDragon::OnDestroy() {
  if (_car) _car->onCurrentPowerupStateChange.Remove({this, &ShockShieldDragon::OnPowerupStateChange});
}

void ShockShieldDragon::OnPowerupStateChange(PowerupType type, PowerupState state) {
  if (type != PowerupType::ShockShieldDragon || !_mouthTransform) return;
  if (state == PowerupState::Ready || state == PowerupState::None) return;
  const Vector3 goal = state == PowerupState::Active ? _mouthMovementVector : Vector3::Zero;
  GetApp().Part<Tweens>().RotateLocal(*_mouthTransform, Quaternion::FromEuler(goal), 0.5f).Ease(Ease::Linear);
}
