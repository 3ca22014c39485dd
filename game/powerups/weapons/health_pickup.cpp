#include "game/powerups/weapons/health_pickup.h"

#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/time/ease.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/ai/ai_library.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

REGISTER_TYPE(HealthPickup)
REGISTER_TYPE(HealthPickupModifier)

void HealthPickup::Describe(Description& d) {
  AbstractPersistentWeapon::Describe(d);
  d.Field("_health", &HealthPickup::Health);
  FIELDS(d, HealthPickup, _tweenTime);
}

// ---- The toss.

void HealthPickup::Init(const Table& shot) {
  AbstractPersistentWeapon::Init(shot);
  const bool hasGround = FindTarget(shot);
  SelfDestroy((hasGround ? _lifeTime : _readyTime) - Age());
  TellBots();
  if (auto audio = AudioManager::Instance()) audio->PUHealthDrop(GetTransform().Position());
  Start(Toss());
}

// Registers the place where it will land, so that bots drive there.
void HealthPickup::TellBots() {
  _bots = Game().AILibrary();
  if (!_bots) return;
  const Vector3 start = GetTransform().Position();
  GetTransform().SetPosition(_target);
  _bots->AddHealthPickup(*this);
  GetTransform().SetPosition(start);
}

// The target is ahead of the thrower's car at its speed; packs from a wreck just fall. Seeded with the pack's view ID,
// so that it lands at the same place for all players.
bool HealthPickup::FindTarget(const Table& shot) {
  Random dice(static_cast<uint64_t>(GetObject().Find<NetworkView>()->Id()));
  const float angle = dice.Range(-30.0f, 30.0f);
  const auto distance = static_cast<float>(dice.Range(5, 7));
  Vector3 way = Quaternion::AngleAxis(angle, Vector3::Up) * shot.Get<Vector3>(Shot::KEY_FORWARD) * distance;
  if (shot.Has(Shot::KEY_VELOCITY)) way += shot.Get<Vector3>(Shot::KEY_VELOCITY) * _tweenTime;
  way = VectorExtensions::GetXZ(way);
  _target = GetTransform().Position();
  if (!NavMeshUtils::GetClosestPoint(_target + way, _target, Length(way))) {
    _target = GetTransform().Position();
    return false;
  }
  _target += Vector3::Up;
  return true;
}

// It can be picked up once it falls. Peers that join late see the rest of the toss.
Routine HealthPickup::Toss() {
  constexpr float Height = 3;
  Transform& place = GetTransform();
  Collider* collider = GetObject().Find<Collider>();
  collider->SetEnabled(false);
  const Vector3 start = place.Position(), size = place.LocalScale();
  const float top = _target.y + Height;
  for (float time = Age(); time < _tweenTime; time += GetApp().clock.Delta()) {
    const float part = time / _tweenTime;
    const bool rises = part < 0.5f;
    const float y = rises ? Lerp(start.y, top, PlaceOf(Ease::OutQuint, part * 2))
                          : Lerp(top, _target.y, PlaceOf(Ease::OutBounce, part * 2 - 1));
    place.SetPosition(VectorExtensions::GetOnYPlane(Lerp(start, _target, PlaceOf(Ease::InOutQuad, part)), y));
    place.SetLocalScale(size * Lerp(0.5f, 1, part * 2));
    if (!rises) GetObject().Find<Collider>()->SetEnabled(true);
    co_await NextFrame();
  }
  place.SetPosition(_target);
  place.SetLocalScale(size);
  GetObject().Find<Collider>()->SetEnabled(true);
}

// ---- Pickup.

void HealthPickup::OnTriggerBegin(Collider& other) {
  Car* car = other.GetObject().FindUp<Car>();
  if (!car) return;
  if (auto audio = AudioManager::Instance()) audio->HitHealth(GetTransform().Position());
  if (!car->LocalControl()) return;
  _myCar = *car;
  StopAll();
  DestroyOnAll();
}

void HealthPickup::OnProjectileReturnToPool() {
  AbstractPersistentWeapon::OnProjectileReturnToPool();
  if (_bots) _bots->RemoveHealthPickup(*this);
  if (!ProjectileManager::MatchGoesOn()) return;
  if (_myCar) {
    _myCar->AddLife(Health, -1, DamageContext::PowerUp, false, PowerupType::Health, false);
    _myCar->Implementation().OnHealthPickupGet(Health);
  }
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::WEAPON_COLLECT_HEALTH_ID, GetTransform().Position());
}
