// Power-ups that turn the vehicle itself into a weapon: it hurts cars that it rams, and cannot be hurt.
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
  Ref<SceneObject> _preBoostParticle, _boostParticle;  // while it aims, and during the boost
  Ref<SceneObject> _rangeIndicator;                    // on the ground, only for the player
  float _aimTime = 1, _fullIndicatorTime = 0.2f;       // seconds before the boost
  Curve _boostPower;                                   // speed by the fraction of its time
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
  float _relativeScale = 0.3f;  // of the bubble, per metre of the car's diagonal
  float _kickBack = -10;
  float _carMassOverride = 50;
  Ref<VehicleSettingsModifier> _overrideSettingsModifier;  // how the car drives in the meantime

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
