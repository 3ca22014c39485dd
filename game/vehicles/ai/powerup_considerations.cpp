#include "game/vehicles/ai/powerup_considerations.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/weapons/range_locker.h"

namespace {

bool LocksOn(const BasePowerup& powerup, int targets) {
  const auto* locker = powerup.GetObject().Find<RangeLocker>();
  return locker && locker->LockedTarget() >= targets;
}

}  // namespace

// ---- Aiming.

void AimConsideration::Describe(Description& d) {
  FIELDS(d, AimConsideration, _spikeDistance, _railGunDistance, _turretDistance, _shockShieldDistance,
         _freezeCannonDistance, _turretSuperDistance, _attackAngleThreshold);
}

const BasePowerup* AimConsideration::ReadyPowerup(const Car& car) {
  return car.CurrentPowerupState() == PowerupState::Ready ? car.CurrentPowerup() : nullptr;
}

bool AimConsideration::WouldHit(const Car& shooter, const BasePowerup& powerup, const Car& victim) const {
  const Transform& place = shooter.GetTransform();
  auto aims = [&](const Vector3& direction, float angle) {
    return AngleToVehicleCertainDirection(shooter, victim, direction) < angle;
  };
  // For shots that spread: the closer the target, the wider the angle.
  auto spreads = [&](float range, float farAngle, float nearAngle) {
    const float distance = Distance(place.Position(), victim.GetTransform().Position());
    return aims(place.Forward(), Lerp(nearAngle, farAngle, distance / range));
  };
  const bool isInTurretRange = CheckDistance(shooter, victim, _turretDistance);
  const Vector3 ahead = place.Forward(), right = place.Right();
  const float angle = _attackAngleThreshold;

  switch (powerup.PowerupType()) {
    case PowerupType::Turret:
      return isInTurretRange && aims(ahead, angle);
    case PowerupType::TurretLeft:
      return isInTurretRange && aims(-right, angle);
    case PowerupType::TurretRight:
      return isInTurretRange && aims(right, angle);
    case PowerupType::TurretRear:
      return isInTurretRange && aims(-ahead, angle);
    case PowerupType::TurretLeftDouble:
      return isInTurretRange && aims(-right, 2 * angle);
    case PowerupType::TurretRightDouble:
      return isInTurretRange && aims(right, 2 * angle);
    case PowerupType::TurretSurround:
      return isInTurretRange &&
             (aims(-right, angle) || aims(right, angle) || aims(ahead, angle) || aims(-ahead, angle));
    case PowerupType::TurretSuper:
      return spreads(_turretSuperDistance, 5, 60);
    case PowerupType::FreezeCannon:
      return spreads(_freezeCannonDistance, 10, 45);
    case PowerupType::Spikes:
      return aims(ahead, angle) && CheckDistance(shooter, victim, _spikeDistance);
    case PowerupType::RailGun:
      return aims(ahead, angle) && CheckDistance(shooter, victim, _railGunDistance);
    case PowerupType::ShockShield:
    case PowerupType::ShockShieldDragon: {
      const int level = powerup.WeaponLevel();  // 1: to the front, 2: also to the back, 3: all round
      const bool isCovered =
          level == 3 || ((level == 1 || level == 2) && aims(ahead, 45)) || (level == 2 && aims(-ahead, 45));
      return isCovered && CheckDistance(shooter, victim, _shockShieldDistance);
    }
    default:
      return false;
  }
}

class AvoidTargetPowerUpConsideration final : public AimConsideration {
 public:
  static void Describe(Description& d) {
    AimConsideration::Describe(d);
    FIELDS(d, AvoidTargetPowerUpConsideration, _avoidanceValue, _defaultValue);
  }

 protected:
  float MakeConsideration(VehicleAIContext& context) override {
    const BasePowerup* powerup = ReadyPowerup(context.Target());
    return powerup && WouldHit(context.Target(), *powerup, context.Owner()) ? _avoidanceValue : _defaultValue;
  }

 private:
  float _avoidanceValue = 6, _defaultValue = 1;
};
REGISTER_TYPE(AvoidTargetPowerUpConsideration)

// ---- When to fire.

REGISTER_TYPE(UsePowerupConsideration)

void UsePowerupConsideration::Describe(Description& d) {
  AimConsideration::Describe(d);
  FIELDS(d, UsePowerupConsideration, _yesValue, _noValue, _randomDropTime, _healthThreshold, _dangerousDistance,
         _dangerousAngleThreshold, _trebuchetDistance);
}

float UsePowerupConsideration::MakeConsideration(VehicleAIContext& context) {
  const BasePowerup* powerup = ReadyPowerup(context.Owner());
  return powerup && IsWorthwhile(context.Owner(), *powerup, context.Target()) ? _yesValue : _noValue;
}

bool UsePowerupConsideration::IsWorthwhile(const Car& owner, const BasePowerup& powerup, const Car& target) const {
  const Vector3 ahead = owner.GetTransform().Forward();
  const bool isAhead = AngleToVehicleCertainDirection(owner, target, ahead) < AttackAngle();
  const bool isNear = CheckDistance(owner, target, _dangerousDistance);
  const bool isComing = CheckTargetRunToOwner(owner, target, _dangerousAngleThreshold);
  switch (powerup.PowerupType()) {
    case PowerupType::Boost:
    case PowerupType::BoostSuperHero:
      return isNear && (isComing || isAhead);
    case PowerupType::Shield:
      return isNear;
    case PowerupType::Teleport:
      return isAhead && CheckDistance(owner, target, RailGunDistance());
    case PowerupType::Trebuchet:
      return isAhead && CheckDistance(owner, target, _trebuchetDistance);
    case PowerupType::HomingMissile:
      return LocksOn(powerup, 1);
    case PowerupType::HomingMissileMultiTargets:
      return LocksOn(powerup, 2);
    case PowerupType::Oil:
    case PowerupType::LandMine:
      return IsTired() || (isNear && isComing && AngleToVehicleCertainDirection(owner, target, -ahead) < 45);
    case PowerupType::Health:
      return IsTired() || owner.Health() < _healthThreshold;
    default:
      return WouldHit(owner, powerup, target);
  }
}

bool UsePowerupConsideration::CheckTargetRunToOwner(const Car& owner, const Car& target, float angle) {
  return AngleToVehicleCertainDirection(target, owner, target.GetTransform().Forward()) < angle;
}
bool UsePowerupConsideration::IsTired() const {
  return GetApp().random.Value() * static_cast<float>(_randomDropTime) < 0.5f;
}
