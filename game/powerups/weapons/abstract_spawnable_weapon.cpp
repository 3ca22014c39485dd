#include "game/powerups/weapons/abstract_spawnable_weapon.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/shot.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"
#include "game/vehicles/car.h"

void AbstractSpawnableWeapon::Describe(Description& d) { FIELDS(d, AbstractSpawnableWeapon, _lifeTime, _readyTime); }

void AbstractSpawnableWeapon::Begin(const Table& shot) {
  try {
    Init(shot);
  } catch (...) {
    _hasEnded = true;
    Destroy(GetObject());
    throw;
  }
}

void AbstractSpawnableWeapon::Init(const Table& shot) {
  if (!shot.Has(Shot::CALLBACK_ID_KEY)) return;
  const auto chosen = static_cast<uint32_t>(shot.Get<int>(Shot::CALLBACK_ID_KEY));
  const auto modifiers = GetObject().FindAll<SpawnedWeaponModifier>();
  for (size_t i = 0; i < modifiers.size() && i < 32; ++i) {
    if (chosen >> i & 1) modifiers[i]->OnApplyModificationToWeapon(*this);
  }
}

void AbstractSpawnableWeapon::ReturnToPool() {
  if (std::exchange(_hasEnded, true)) return;
  OnProjectileReturnToPool();
  Destroy(GetObject());
}

const ProjectileDefinition& AbstractSpawnableWeapon::Definition() const {
  return (*ProjectileLibrary::Instance())[ProjectileIndex];
}

GameManager& AbstractSpawnableWeapon::Game() const { return *Ref<GameManager>(GameManager::Instance()); }

Car* AbstractSpawnableWeapon::Victim(const Collider& collider) const {
  Car* car = collider.GetObject().FindUp<Car>();
  return car && car->ViewID() != OwnerViewID ? car : nullptr;
}
