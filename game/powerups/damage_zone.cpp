#include "game/powerups/damage_zone.h"

#include "engine/object/app.h"
#include "engine/physics/collider.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library_consts.h"
#include "game/powerups/riding_effect.h"
#include "game/vehicles/car.h"
#include "game/vehicles/damage_zone_neutralizer_base.h"

REGISTER_TYPE(DamageZone)
REGISTER_TYPE(DamageZoneDamageModifier)
REGISTER_TYPE(ShockShieldDirection)
REGISTER_TYPE(ShockShieldDirectionModifier)

void DamageZone::Describe(Description& d) {
  TogglePowerup::Describe(d);
  d.Field("_damage", &DamageZone::Damage);
  FIELDS(d, DamageZone, _damageIntervalInSeconds, _disabledDurationIfHit, _disableCollisionRelativeVelocityThreashold,
         _hitParticleMap, _inactiveIndicators, _particlePositions);
}

void DamageZone::Run() {
  Owner()->RegisterRpcCallback({this, &DamageZone::RpcCallback});
  TogglePowerup::Run();
}

void DamageZone::OnEnded() {
  Owner()->UnRegisterRpcCallback({this, &DamageZone::RpcCallback});
  ShowInactive(false);
  _trackers.Clear();
  TogglePowerup::OnEnded();
}

// ---- Burning.

void DamageZone::OnFrame() {
  if (Owner()) _trackers.Hurt(_damageIntervalInSeconds, Damage, Owner()->ViewID(), PowerupType());
}

void DamageZone::OnTriggerBegin(Collider& other) {
  if (other.GetObject().FindUp<Car>() != Owner()) _trackers.Enter(other, _damageIntervalInSeconds);
  auto* neutraliser = other.GetObject().FindUp<DamageZoneNeutralizerBase>();
  if (!neutraliser || !neutraliser->CanNeutralize(PowerupType()) || neutraliser->IsOwnedBy(*Owner())) return;
  if (!IsBurning()) return;
  Neutralise(*neutraliser);
  neutraliser->NeutralizeDamageZone(GetTransform(), &Owner()->RigidBody());
}

// ---- Going out, for a while or for good.

void DamageZone::OnCollision(bool, const Vector3& relativeVelocity) {
  if (!IsBurning() || _disabledDurationIfHit <= 0) return;
  if (Length(relativeVelocity) < _disableCollisionRelativeVelocityThreashold) return;
  _inactive = Start(BeOff());
  if (!LocalControl()) return;
  CarNetworkView()->Call(&Car::RPCNetworkedCallback, NetworkTargets::Others, Table{{0, DAMAGE_ZONE_RPC_ID}});
}

void DamageZone::RpcCallback(const Table& table, Car&) {
  const Value* id = table.Find(0);
  if (id && *id == Value(DAMAGE_ZONE_RPC_ID) && IsBurning()) _inactive = Start(BeOff());
}

Routine DamageZone::BeOff() {
  if (auto audio = AudioManager::Instance(); audio && Owner()->IsLocalPlayer()) {
    audio->PUFlameThrowerExtinguish(GetTransform().Position());
  }
  TriggerParticleEffects(_hitParticleMap.HashID(), _disabledDurationIfHit);
  SetToggleEnabled(false);
  ShowInactive(Owner()->IsLocalPlayer());
  co_await Seconds(_disabledDurationIfHit);
  SetToggleEnabled(true);
  ShowInactive(false);
}

void DamageZone::ShowInactive(bool inactive) {
  for (auto& indicator : _inactiveIndicators) Show(indicator, inactive);
}

void DamageZone::TriggerParticleEffects(int particleId, float duration) {
  for (auto& position : _particlePositions) {
    if (position && position->Object().IsActiveInScene()) PlayEffectOn(*position, particleId, {}, duration);
  }
}

void DamageZone::Neutralise(DamageZoneNeutralizerBase& neutraliser) {
  if (!_neutralise) _neutralise = Start(PutOut(neutraliser.ExtinguishTime()));
}

Routine DamageZone::PutOut(float seconds) {
  co_await Seconds(seconds);
  TriggerParticleEffects(ParticleLibraryConsts::FX_STEAMPUFF_ID, 1);
  if (auto audio = AudioManager::Instance()) audio->PUFlameThrowerExtinguish(GetTransform().Position());
  if (LocalControl()) UpdateState(Trigger::Disable);
}

// ---- Directions.

void ShockShieldDirection::ShockShieldDirectionConfig::Describe(Description& d) {
  FIELDS(d, ShockShieldDirectionConfig, enabled, inactiveCone, directionRoot);
}

void ShockShieldDirection::Describe(Description& d) { FIELDS(d, ShockShieldDirection, _shockShieldDirectionConfigs); }

void ShockShieldDirection::EnableShockShieldDirection(const std::vector<int>& enableIndex) {
  for (const int index : enableIndex) {
    if (index >= 0 && index < std::ssize(_shockShieldDirectionConfigs)) {
      _shockShieldDirectionConfigs[index].enabled = true;
    }
  }
  UpdateShockShieldDirection();
}

void ShockShieldDirection::UpdateShockShieldDirection() {
  for (auto& [enabled, inactiveCone, directionRoot] : _shockShieldDirectionConfigs) {
    if (inactiveCone) inactiveCone->SetActive(enabled);
    if (directionRoot) directionRoot->SetActive(enabled);
  }
}

void ShockShieldDirectionModifier::Describe(Description& d) {
  PowerupStatsModifier::Describe(d);
  FIELDS(d, ShockShieldDirectionModifier, _activeDirections);
}

void ShockShieldDirectionModifier::OnApplyModification() {
  if (auto* directions = GetObject().Find<ShockShieldDirection>()) {
    directions->EnableShockShieldDirection(_activeDirections);
  }
}
