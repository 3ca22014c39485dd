// Considerations about power-ups: which cars they would hit, and when to fire them.
#pragma once

#include "game/core/powerup_type.h"
#include "game/vehicles/ai/vehicle_ai.h"

class BasePowerup;

// Estimates whether a power-up would hit a car.
class AimConsideration : public VehicleAIConsideration {
 public:
  static void Describe(Description& d);

 protected:
  static const BasePowerup* ReadyPowerup(const Car& car);
  bool WouldHit(const Car& shooter, const BasePowerup& powerup, const Car& victim) const;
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

class UsePowerupConsideration : public AimConsideration {
 public:
  static void Describe(Description& d);

 protected:
  virtual bool IsWorthwhile(const Car& owner, const BasePowerup& powerup, const Car& target) const;
  static bool CheckTargetRunToOwner(const Car& owner, const Car& target, float angle);
  bool IsTired() const;  // of waiting for an opportunity, by chance

 private:
  float MakeConsideration(VehicleAIContext& context) override;

  float _yesValue = 1, _noValue = 0;
  int _randomDropTime = 10;  // the higher, the longer it waits
  int _healthThreshold = 100;
  float _dangerousDistance = 10;
  float _dangerousAngleThreshold = 20;
  float _trebuchetDistance = 30;
};
