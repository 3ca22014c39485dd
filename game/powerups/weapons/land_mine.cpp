#include "game/powerups/weapons/land_mine.h"

#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(LandMine)
REGISTER_TYPE(HiddenLandMine)
REGISTER_TYPE(GroundSpike)
REGISTER_TYPE(LandMineModelModifier)

void LandMine::Describe(Description& d) {
  AbstractPersistentWeapon::Describe(d);
  FIELDS(d, LandMine, _damage, _damageRadius, _mineDrop, _offsetDistance, _ignoreOwner, _rawModel, _camouflageModel);
}

void LandMineModelModifier::OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) {
  if (auto* mine = dynamic_cast<LandMine*>(&weapon)) mine->UseCamouflageModel();
}

// ---- Laying: the first of a volley behind the car, the next ones to its right and left.

void LandMine::Init(const Table& shot) {
  AbstractPersistentWeapon::Init(shot);
  const int index = shot.Has(Shot::KEY_INDEX) ? shot.Get<int>(Shot::KEY_INDEX) : 0;
  const Vector3 side = Quaternion::AngleAxis(90, Vector3::Up) * shot.Get<Vector3>(Shot::KEY_FORWARD);
  const float offset = index % 3 == 1 ? _offsetDistance : index % 3 == 2 ? -_offsetDistance : 0;
  if (_rawModel) _rawModel->SetActive(!_useCamouflageModel);
  if (_camouflageModel) _camouflageModel->SetActive(_useCamouflageModel);

  const Vector3 start = GetTransform().Position();
  const Vector3 base = start + side * offset;
  const bool hasGround = LieDown(base + Vector3::Up * 10, 20);
  _endPoint = hasGround ? GetTransform().Position() : base;
  SelfDestroy((hasGround ? _lifeTime : _readyTime) - Age());
  MakeHazard();
  if (Age() < _readyTime) {
    GetTransform().SetPosition(start);
    Start(Drop());
  } else {
    Land();
  }
}

Routine LandMine::Drop() {
  const Vector3 start = GetTransform().Position();
  for (float time = Age(); time < _readyTime; time += GetApp().clock.Delta()) {
    const float part = time / _readyTime;
    GetTransform().SetPosition(Lerp(start, _endPoint, part) + Vector3::Up * _mineDrop.Evaluate(part));
    co_await NextFrame();
  }
  Land();
  if (auto audio = AudioManager::Instance()) audio->PUTrapReady(_endPoint);
}

void LandMine::Land() {
  GetTransform().SetPosition(_endPoint);
  _ready = true;
}

// ---- Explosion.

void LandMine::OnTriggerBegin(Collider& other) {
  const Car* car = other.GetObject().FindUp<Car>();
  if (!car || !car->LocalControl()) return;
  if (car->ViewID() == OwnerViewID && (!_ready || _ignoreOwner)) return;
  DestroyOnAll();
}

void LandMine::OnProjectileReturnToPool() {
  AbstractPersistentWeapon::OnProjectileReturnToPool();
  if (ProjectileManager::MatchGoesOn()) Explode();
}

void LandMine::Explode() {
  constexpr float Push = 15, PushRadius = 10;
  const Vector3 place = GetTransform().Position();
  GameManager::CarBuffer cars;
  const int count = Game().OverlapSphereCarsNoAlloc(place, _damageRadius, cars, true);
  for (int i = 0; i < count; ++i) {
    Car& car = *cars[i];
    if (!car.LocalControl() || (_ignoreOwner && car.ViewID() == OwnerViewID)) continue;
    car.RigidBody().AddExplosion(Push, place + Vector3::Up, PushRadius);
    car.AddLife(-_damage, OwnerViewID, DamageContext::PowerUp, true, PowerupType::LandMine, false);
  }
  if (auto audio = AudioManager::Instance()) audio->HitLandMine(place);
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::EXPLOSIONS_EXPLOSION_ID, place);
}

// ---- Variants.

void HiddenLandMine::Describe(Description& d) {
  LandMine::Describe(d);
  FIELDS(d, HiddenLandMine, _onChangeToSafe, _onChangeToDanger);
}

void HiddenLandMine::Init(const Table& shot) {
  LandMine::Init(shot);
  const Car* player = Game().GetLocalPlayerCar();
  _ownedByCurrentPlayer = player && player->ViewID() == OwnerViewID;
  if (_ownedByCurrentPlayer) _onChangeToSafe();
}

// Becomes dangerous to the player once the car that laid it is gone.
void HiddenLandMine::OnFrame() {
  LandMine::OnFrame();
  if (!_ownedByCurrentPlayer || Game().GetLocalPlayerCar()) return;
  _ownedByCurrentPlayer = false;
  _onChangeToDanger();
}

void GroundSpike::Init(const Table& shot) {
  LandMine::Init(shot);
  GetTransform().SetForward(shot.Get<Vector3>(Shot::KEY_FORWARD));
  if (auto audio = AudioManager::Instance()) audio->PUTrapReady(GetTransform().Position());
  SelfDestroy((TimeLeft > 0 ? std::min(TimeLeft, _lifeTime) : _lifeTime) - Age());
}

void GroundSpike::OnProjectileReturnToPool() {
  AbstractPersistentWeapon::OnProjectileReturnToPool();
  if (!ProjectileManager::MatchGoesOn()) return;
  GameManager::CarBuffer cars;
  const int count = Game().OverlapSphereCarsNoAlloc(GetTransform().Position(), 1, cars, false);
  for (int i = 0; i < count; ++i) {
    if (!cars[i]->LocalControl()) continue;
    cars[i]->Slip(OwnerViewID);
    cars[i]->AddLife(-_damage, OwnerViewID, DamageContext::PowerUp, true, PowerupType::Spikes, false);
  }
}
