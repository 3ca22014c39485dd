#include "game/powerups/weapons/oil_spill.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(OilSpill)

void OilSpill::Describe(Description& d) {
  AbstractPersistentWeapon::Describe(d);
  FIELDS(d, OilSpill, _splash);
}

void OilSpill::Init(const Table& shot) {
  AbstractPersistentWeapon::Init(shot);
  const bool hasGround = LieDown(GetTransform().Position(), 30);
  SelfDestroy((hasGround ? _lifeTime : _readyTime) - Age());
  MakeHazard();
  if (IsReady()) return;
  if (auto audio = AudioManager::Instance()) audio->PUOil(GetTransform().Position());
  SpawnParticle();
}

void OilSpill::SpawnParticle() { _splash.Spawn(GetTransform().Position() + Vector3::Up * 0.1f); }

void OilSpill::OnTriggerBegin(Collider& other) {
  Car* car = other.GetObject().FindUp<Car>();
  if (!car || !car->LocalControl() || (car->ViewID() == OwnerViewID && !IsReady())) return;
  car->Slip(OwnerViewID);
  car->onHurt(*car, {.dealer = OwnerViewID, .context = DamageContext::PowerUp, .powerup = PowerupType::Oil});
  if (auto audio = AudioManager::Instance()) audio->HitOil(GetTransform().Position());
  DestroyOnAll();
}

void OilSpill::OnProjectileReturnToPool() {
  AbstractPersistentWeapon::OnProjectileReturnToPool();
  if (ProjectileManager::MatchGoesOn()) SpawnParticle();
}
