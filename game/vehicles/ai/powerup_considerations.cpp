// When a bot fires its power-up, and when it flees from that of another car.
#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/weapons/range_locker.h"
#include "game/vehicles/ai/vehicle_ai.h"

namespace {

const BasePowerup* ReadyPowerup(const Car& car) {
  return car.CurrentPowerupState() == PowerupState::Ready ? car.CurrentPowerup() : nullptr;
}

}  // namespace

// Knows which power-ups would hit whom.
class AimConsideration : public VehicleAIConsideration {
 public:
  static void Describe(Description& d) {
    d.Field("_spikeDistance", &AimConsideration::_spikeDistance)
        .Field("_railGunDistance", &AimConsideration::_railGunDistance)
        .Field("_turretDistance", &AimConsideration::_turretDistance)
        .Field("_shockShieldDistance", &AimConsideration::_shockShieldDistance)
        .Field("_freezeCannonDistance", &AimConsideration::_freezeCannonDistance)
        .Field("_turretSuperDistance", &AimConsideration::_turretSuperDistance)
        .Field("_attackAngleThreshold", &AimConsideration::_attackAngleThreshold);
  }

 protected:
  bool WouldHit(const Car& shooter, const BasePowerup& powerup, const Car& victim) const {
    const Transform& place = shooter.GetTransform();
    auto aims = [&](const Vector3& direction, float angle) {
      return AngleToVehicleCertainDirection(shooter, victim, direction) < angle;
    };
    // Shots that spread: the nearer, the less must they be aimed.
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
        const int level = powerup.WeaponLevel();  // shocks to the front, also to the back, all round
        const bool isCovered =
            level == 3 || ((level == 1 || level == 2) && aims(ahead, 45)) || (level == 2 && aims(-ahead, 45));
        return isCovered && CheckDistance(shooter, victim, _shockShieldDistance);
      }
      default:
        return false;
    }
  }

  float AttackAngle() const { return _attackAngleThreshold; }
  float RailGunDistance() const { return _railGunDistance; }

 private:
  float _spikeDistance = 5;
  float _railGunDistance = 30;
  float _turretDistance = 30;
  float _shockShieldDistance = 10;
  float _freezeCannonDistance = 50;
  float _turretSuperDistance = 50;
  float _attackAngleThreshold = 22.5f;
};

class AvoidTargetPowerUpConsideration final : public AimConsideration {
 public:
  static void Describe(Description& d) {
    AimConsideration::Describe(d);
    d.Field("_avoidanceValue", &AvoidTargetPowerUpConsideration::_avoidanceValue)
        .Field("_defaultValue", &AvoidTargetPowerUpConsideration::_defaultValue);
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

class UsePowerupConsideration final : public AimConsideration {
 public:
  static void Describe(Description& d) {
    AimConsideration::Describe(d);
    d.Field("_yesValue", &UsePowerupConsideration::_yesValue)
        .Field("_noValue", &UsePowerupConsideration::_noValue)
        .Field("_randomDropTime", &UsePowerupConsideration::_randomDropTime)
        .Field("_healthThreshold", &UsePowerupConsideration::_healthThreshold)
        .Field("_dangerousDistance", &UsePowerupConsideration::_dangerousDistance)
        .Field("_dangerousAngleThreshold", &UsePowerupConsideration::_dangerousAngleThreshold)
        .Field("_trebuchetDistance", &UsePowerupConsideration::_trebuchetDistance);
  }

 protected:
  float MakeConsideration(VehicleAIContext& context) override {
    const BasePowerup* powerup = ReadyPowerup(context.Owner());
    return powerup && IsWorthwhile(context.Owner(), *powerup, context.Target()) ? _yesValue : _noValue;
  }

 private:
  bool IsWorthwhile(const Car& owner, const BasePowerup& powerup, const Car& target) const {
    const Vector3 ahead = owner.GetTransform().Forward();
    const bool isAhead = AngleToVehicleCertainDirection(owner, target, ahead) < AttackAngle();
    const bool isNear = CheckDistance(owner, target, _dangerousDistance);
    const bool isComing = CheckTargetRunToOwner(owner, target, _dangerousAngleThreshold);
    switch (powerup.PowerupType()) {
      case PowerupType::Boost:
        return isNear && (isComing || isAhead) && IsRunwayAhead(owner);
      case PowerupType::BoostSuperHero:
        return isNear && (isComing || isAhead);
      case PowerupType::Shield:
        return isNear;
      case PowerupType::Teleport:
        return isAhead && CheckDistance(owner, target, RailGunDistance());
      case PowerupType::Trebuchet:
        return isAhead && CheckDistance(owner, target, _trebuchetDistance);
      case PowerupType::HomingMissile:
        return CheckRangeLocker(powerup, 1);
      case PowerupType::HomingMissileMultiTargets:
        return CheckRangeLocker(powerup, 2);
      case PowerupType::Oil:
      case PowerupType::LandMine:
        return IsTired() || (isNear && isComing && AngleToVehicleCertainDirection(owner, target, -ahead) < 45);
      case PowerupType::Health:
        return IsTired() || owner.Health() < _healthThreshold;
      default:
        return WouldHit(owner, powerup, target);
    }
  }

  // Nobody can steer a rocket: what lies ahead must be ground, and no ramp into the sky.
  static bool IsRunwayAhead(const Car& owner) {
    constexpr float Length = 36, Step = 6, Reach = 3, Steepest = 0.1f;
    if (std::fabs(owner.RigidBody().Spin().y) > 0.6f) return false;  // who knows where it will point
    const Transform& place = owner.GetTransform();
    const Navigation& navigation = owner.GetApp().Part<Navigation>();
    for (float way = Step; way <= Length; way += Step) {
      const auto ground = navigation.Nearest(place.Position() + VectorExtensions::GetXZ(place.Forward()) * way, Reach);
      if (!ground || ground->y > place.Position().y + Steepest * way) return false;
    }
    return true;
  }
  static bool CheckTargetRunToOwner(const Car& owner, const Car& target, float angle) {
    return AngleToVehicleCertainDirection(target, owner, target.GetTransform().Forward()) < angle;
  }
  static bool CheckRangeLocker(const BasePowerup& powerup, int miniumTarget) {
    const auto* locker = powerup.GetObject().Find<RangeLocker>();
    return locker && locker->LockedTarget() >= miniumTarget;
  }
  // Of waiting for an occasion.
  bool IsTired() const { return GetApp().random.Value() * static_cast<float>(_randomDropTime) < 0.5f; }

  float _yesValue = 1, _noValue = 0;
  int _randomDropTime = 10;  // the higher, the longer it waits
  int _healthThreshold = 100;
  float _dangerousDistance = 10;
  float _dangerousAngleThreshold = 20;
  float _trebuchetDistance = 30;
};
REGISTER_TYPE(UsePowerupConsideration)
