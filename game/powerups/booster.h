// Power-ups that make the vehicle itself the weapon: it hurts whom it rams, and nothing hurts it meanwhile.
#pragma once

#include "engine/math/curve.h"
#include "game/powerups/toggle_powerup.h"

class VehicleSettingsModifier;

// Aims for a moment, then throws the car forward.
class Booster final : public TimedPowerup {
 public:
  static void Describe(Description& d);

  int Damage = 60;

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  Routine Aim();
  void Boost();

  // Set in its template.
  Ref<SceneObject> _preBoostParticle, _boostParticle;  // while it aims, and then
  Ref<SceneObject> _rangeIndicator;                    // on the ground, for the player alone
  float _aimTime = 1, _fullIndicatorTime = 0.2f;       // seconds before the boost
  Curve _boostPower;                                   // speed over the part of its time
  float _kickBack = 0;
};

// Makes the car heavy and fast for a time.
class BoosterSuperHero final : public TogglePowerup {
 public:
  static void Describe(Description& d);

  int Damage = 50;

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  // Set in its template.
  Ref<SceneObject> _boostParticle;
  float _relativeScale = 0.3f;  // of its bubble, by the car's diagonal
  float _kickBack = -10;
  float _carMassOverride = 50;
  Ref<VehicleSettingsModifier> _overrideSettingsModifier;  // how the car drives meanwhile

  float _historyCarMass = 0;
};

class BoosterDamageModifier final : public PowerupNumberModifier<Booster, int> {
 public:
  BoosterDamageModifier() : PowerupNumberModifier(&Booster::Damage, 10) {}
};
class BoosterSuperheroDamageModifier final : public PowerupNumberModifier<BoosterSuperHero, int> {
 public:
  BoosterSuperheroDamageModifier() : PowerupNumberModifier(&BoosterSuperHero::Damage, 10) {}
};
