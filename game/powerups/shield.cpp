#include "game/powerups/shield.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/tween.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/powerups/riding_effect.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(Shield)
REGISTER_TYPE(ShieldPushForceModifier)

namespace {

// Keys of the table that tells other peers of a push.
constexpr uint8_t KeyCar = 0, KeyForce = 1, KeyRadius = 2;
constexpr float MaxForce = 40, MaxRadius = 15;  // limits for other peers' pushes

}  // namespace

void Shield::Describe(Description& d) {
  TogglePowerup::Describe(d);
  FIELDS(d, Shield, _relativeScale, _pushRadius);
  d.Field("_pushForce", &Shield::PushForce);
}

void Shield::Run() {
  Owner()->SetShieldEnabled(true);
  FitToCar(_relativeScale);
  TogglePowerup::Run();
}

void Shield::OnEnded() {
  Owner()->SetShieldEnabled(false);
  TogglePowerup::OnEnded();
}

// ---- The push.

void Shield::SecondAction() {
  SendPush();
  if (ObjectsToEnable().empty()) {
    UpdateState(Trigger::Disable);
  } else {
    Burst();
  }
}

void Shield::Burst() {
  constexpr float BurstTime = 0.2f;
  PlayEffectOn(Owner()->GetTransform(), ParticleLibraryConsts::EXPLOSIONS_SHIELDEXPLODE_ID, Vector3::Up * 0.5f);
  const Vector3 size = Vector3::One * (_pushRadius * _relativeScale);
  GetApp()
      .Part<Tweens>()
      .Scale(ObjectsToEnable()[0]->GetTransform(), size, BurstTime)
      .Ease(Ease::OutCubic)
      .OnComplete(this, [this] { UpdateState(Trigger::Disable); });
}

void Shield::SendPush() const {
  if (auto manager = ProjectileManager::Instance()) {
    manager->RPC(SHIELD_FORCE_RPC, NetworkTargets::AllViaServer,
                 {{KeyCar, Owner()->ViewID()}, {KeyForce, PushForce}, {KeyRadius, _pushRadius}});
  }
}

void Shield::CreatePushForce(const Table& push, const NetworkMessageInfo& info) {
  GameManager& manager = *GameManager::Instance();
  const Car* shielded = manager.FindCar(push.Get<int>(KeyCar));
  if (!shielded || !shielded->IsOf(*info.sender)) return;
  const Vector3 centre = shielded->GetTransform().Position();
  const float radius = std::min(push.Get<float>(KeyRadius), MaxRadius);
  const float force = std::clamp(push.Get<float>(KeyForce), 0.0f, MaxForce);
  GameManager::CarBuffer cars;
  const int count = manager.OverlapSphereCarsNoAlloc(shielded, centre, radius, cars, false);
  for (int i = 0; i < count; ++i) {
    if (!cars[i]->LocalControl()) continue;
    cars[i]->SetUnresponsive(0.5f, true, true, true);
    cars[i]->RigidBody().AddExplosion(force, centre, radius);
  }
}
