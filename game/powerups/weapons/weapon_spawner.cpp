#include "game/powerups/weapons/weapon_spawner.h"

#include "engine/animation/clip_player.h"
#include "engine/object/app.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(WeaponSpawner)
REGISTER_TYPE(WeaponSpawnerAmountModifier)
REGISTER_TYPE(SpawnedWeaponModifierProxy)

void WeaponSpawner::Describe(Description& d) {
  BasePowerup::Describe(d);
  FIELDS(d, WeaponSpawner, _kickBack, _spawnGuides, _sendForward, _sendVelocity, _sendIndex, _persistent);
  d.Field("_projectileMap", &WeaponSpawner::Projectile).Field("_amount", &WeaponSpawner::Amount);
  FIELDS(d, WeaponSpawner, _rate, _initialDelay, _disableDelay);
}

void WeaponSpawner::Run() { Start(Fire()); }

// Runs on every peer for the animations; only the peer that controls the car fires.
Routine WeaponSpawner::Fire() {
  co_await ActivateTell(_initialDelay);
  if (_weaponStartAnimation) _weaponStartAnimation->Play(FIRE_CLIP);
  for (int volley = 0; volley < Amount; ++volley) {
    if (LocalControl()) SpawnVolley(volley);
    if (_weaponAnimation) {
      _weaponAnimation->Play(FIRE_CLIP);
      Owner()->AddRelativeKickBack(_kickBack);
    }
    co_await Seconds(_rate);
  }
  co_await Seconds(_disableDelay);
  while (!LocalControl()) co_await NextFrame();  // the owner's peer ends it, unless that one is gone
  UpdateState(Trigger::Disable);
}

void WeaponSpawner::SpawnVolley(int volley) {
  std::vector<Ref<Transform>> guides = overwriteSpawnGuides ? overwriteSpawnGuides(volley) : _spawnGuides;
  if (guides.empty()) guides.emplace_back();
  for (auto& guide : guides) Spawn(guide ? *guide : Owner()->GetTransform(), volley);
}

void WeaponSpawner::Spawn(const Transform& guide, int volley) {
  auto manager = ProjectileManager::Instance();
  if (!manager) return;  // the game is closing
  Car& car = *Owner();
  Table shot{{Shot::KEY_POWERUPTYPE, PowerupType()}};
  if (_sendForward) shot.Set(Shot::KEY_FORWARD, guide.Forward());
  if (_sendVelocity) shot.Set(Shot::KEY_VELOCITY, car.VelocityVector());
  if (_sendIndex) shot.Set(Shot::KEY_INDEX, volley);
  onWillSendTable(shot, volley);
  const Vector3 position = ProjectileManager::Ahead(car, guide.Position());
  if (_persistent) {
    manager->RPCPersistent(Projectile, position, car.ViewID(), 0, std::move(shot));
  } else {
    manager->Fire(Projectile, position, car.ViewID(), std::move(shot));
  }
}

// A car that is shot drops its unused mines.
void WeaponSpawner::OnWillDestroy(DamageContext context) {
  using enum DamageContext;
  const bool drops = context != Pit && context != Water && context != Health && context != None;
  if (!drops || !_persistent || !LocalControl() || PowerupState() != State::Ready) return;
  for (int volley = 0; volley < Amount; ++volley) SpawnVolley(volley);
}

void SpawnedWeaponModifierProxy::Describe(Description& d) {
  PowerupStatsModifier::Describe(d);
  FIELDS(d, SpawnedWeaponModifierProxy, _modifierIndexOnSpawnedWeapon);
}

void SpawnedWeaponModifierProxy::OnApplyModification() {
  if (auto* spawner = GetObject().Find<WeaponSpawner>()) {
    spawner->onWillSendTable.Add(this, &SpawnedWeaponModifierProxy::OnWillSendTable);
  }
}

void SpawnedWeaponModifierProxy::OnWillSendTable(Table& shot, int) {
  const Value* others = shot.Find(Shot::CALLBACK_ID_KEY);
  const auto chosen = others ? static_cast<uint32_t>(others->As<int>()) : 0u;
  shot.Set(Shot::CALLBACK_ID_KEY, static_cast<int>(chosen | 1u << (_modifierIndexOnSpawnedWeapon & 31)));
}
