#include "game/powerups/booster.h"

#include "engine/object/app.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_settings.h"

REGISTER_TYPE(Booster)
REGISTER_TYPE(BoosterSuperHero)
REGISTER_TYPE(BoosterDamageModifier)
REGISTER_TYPE(BoosterSuperheroDamageModifier)

namespace {

void BeginRamming(const BasePowerup& powerup, int damage, float kickBack) {
  Car& car = *powerup.Owner();
  car.SetShieldEnabled(true);
  if (auto audio = AudioManager::Instance()) audio->PUBoostFire(powerup.GetTransform());
  car.AddRelativeKickBack({0, kickBack});
  car.EnableBoosterDamage(damage);
}

void EndRamming(Car& car) {
  car.SetShieldEnabled(false);
  car.DisableBoosterDamage();
}

}  // namespace

// ---- Boost.

void Booster::Describe(Description& d) {
  TimedPowerup::Describe(d);
  FIELDS(d, Booster, _preBoostParticle, _boostParticle, _rangeIndicator, _aimTime, _fullIndicatorTime);
  d.Field("_damage", &Booster::Damage);
  FIELDS(d, Booster, _boostPower, _kickBack);
}

void Booster::Run() { Start(Aim()); }

// LifeTime starts with the boost. Copies on other peers start late, and so wait for less time.
Routine Booster::Aim() {
  constexpr float Reach = 4;
  if (Owner()->IsLocalPlayer()) Show(_rangeIndicator, true);
  RayHit ground;
  const Ray down{GetTransform().Position(), Vector3::Down, Reach, PhysicsUtility::GroundMask()};
  if (_rangeIndicator && GetApp().Part<Physics>().Raycast(down, ground)) {
    _rangeIndicator->GetTransform().SetPosition(ground.point);
  }
  Show(_preBoostParticle, true);
  const double age = LocalControl() ? 0 : Utils::ComputeServerTimeDifference(Owner()->LastMessageSendingTime());
  co_await Seconds(_aimTime - std::max(0.0, age));
  co_await Seconds(_fullIndicatorTime);
  Boost();
}

void Booster::Boost() {
  Car& car = *Owner();
  BeginRamming(*this, Damage, _kickBack);
  Show(_boostParticle, true);
  Show(_rangeIndicator, false);
  if (LocalControl()) {
    car.RigidBody().SetRotationFrozen(true);
    car.DoBoost(car.GetTransform().Forward(), LifeTime, _boostPower);
  }
  car.SetIsBoosting(true);
  TimedPowerup::Run();
}

void Booster::OnEnded() {
  Car& car = *Owner();
  EndRamming(car);
  car.SetIsBoosting(false);
  car.RigidBody().SetRotationFrozen(false);  // even if another peer controls the car by now
  for (auto& object : {_preBoostParticle, _boostParticle, _rangeIndicator}) Show(object, false);
}

// ---- Super boost.

void BoosterSuperHero::Describe(Description& d) {
  TogglePowerup::Describe(d);
  FIELDS(d, BoosterSuperHero, _boostParticle);
  d.Field("_damage", &BoosterSuperHero::Damage);
  FIELDS(d, BoosterSuperHero, _relativeScale, _kickBack, _carMassOverride, _overrideSettingsModifier);
}

void BoosterSuperHero::Run() {
  Car& car = *Owner();
  BeginRamming(*this, Damage, _kickBack);
  Show(_boostParticle, true);
  _historyCarMass = car.RigidBody().Mass();
  car.RigidBody().SetMass(_carMassOverride);
  car.SetOverrideSettingsModifier(_overrideSettingsModifier);
  FitToCar(_relativeScale);
  TogglePowerup::Run();
}

void BoosterSuperHero::OnEnded() {
  Car& car = *Owner();
  EndRamming(car);
  Show(_boostParticle, false);
  car.RigidBody().SetMass(_historyCarMass);
  car.SetOverrideSettingsModifier(nullptr);
  TogglePowerup::OnEnded();
}
