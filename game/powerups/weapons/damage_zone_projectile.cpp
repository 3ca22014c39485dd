#include "game/powerups/weapons/damage_zone_projectile.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/time/tween.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"
#include "game/vehicles/damage_zone_neutralizer_base.h"

REGISTER_TYPE(DamageZoneProjectile)

void DamageZoneProjectile::Describe(Description& d) {
  AbstractPersistentWeapon::Describe(d);
  FIELDS(d, DamageZoneProjectile, _damage, _damageRatePerSecond, _indicatorDangerous, _indicatorSafe);
}

void DamageZoneProjectile::Init(const Table& shot) {
  AbstractPersistentWeapon::Init(shot);
  GetTransform().SetForward(shot.Get<Vector3>(Shot::KEY_FORWARD));
  if (shot.Has(Shot::KEY_POWERUPTYPE)) _powerupType = shot.Get<PowerupType>(Shot::KEY_POWERUPTYPE);
  Land();
  SelfDestroy(_lifeTime - Age());
  ShowDanger();
  if (auto audio = AudioManager::Instance()) audio->RunSoundLoop(_powerupType, GetTransform());
}

// Safe only for the car that laid it, not for the player's next one.
void DamageZoneProjectile::ShowDanger() {
  const Car* owner = Game().FindCar(OwnerViewID);
  const bool isSafe = owner && owner->IsLocalPlayer();
  if (_indicatorSafe) _indicatorSafe->SetActive(isSafe);
  if (_indicatorDangerous) _indicatorDangerous->SetActive(!isSafe);
}

// Hops off the car and bounces; peers that join later find it on the ground.
void DamageZoneProjectile::Land() {
  constexpr float Rise = 0.5f, Fall = 1;
  Transform& place = GetTransform();
  const Vector3 start = place.Position();
  Vector3 ground;
  if (!PhysicsUtility::GetGroundPosition(start, Vector3::Up, ground)) return;
  if (Age() >= Rise + Fall) return place.SetPosition(ground);
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Sequence(this)
      .Append(tweens.Move(place, start + Vector3::Up * 2, Rise).Ease(Ease::OutQuint))
      .Append(tweens.Move(place, ground, Fall).Ease(Ease::OutBounce));
}

// ---- Burning.

void DamageZoneProjectile::OnFrame() {
  AbstractPersistentWeapon::OnFrame();
  ShowDanger();
  _trackers.Hurt(_damageRatePerSecond, _damage, OwnerViewID, _powerupType);
}

void DamageZoneProjectile::OnTriggerBegin(Collider& other) {
  Car* car = Victim(other);
  if (!car) return;
  _trackers.Enter(other, 0);
  auto* neutraliser = car->GetObject().FindDown<DamageZoneNeutralizerBase>();
  if (!neutraliser || !neutraliser->CanNeutralize(_powerupType) || std::exchange(_extinguished, true)) return;
  neutraliser->NeutralizeDamageZone(GetTransform(), nullptr);
  Start(Neutralize(neutraliser->ExtinguishTime()));
}

Routine DamageZoneProjectile::Neutralize(float seconds) {
  co_await Seconds(seconds);
  const Vector3 place = GetTransform().Position();
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::FX_STEAMPUFF_ID, place);
  if (auto audio = AudioManager::Instance()) audio->PUFlameThrowerExtinguish(place);
  DestroyOnAll();
}

void DamageZoneProjectile::OnProjectileReturnToPool() {
  AbstractPersistentWeapon::OnProjectileReturnToPool();
  if (auto audio = AudioManager::Instance()) audio->StopSoundLoop(_powerupType, GetTransform());
  if (!ProjectileManager::MatchGoesOn()) return;
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::EXPLOSIONS_EXPLOSION_ID, GetTransform().Position());
}
