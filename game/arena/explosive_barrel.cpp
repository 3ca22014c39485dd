#include "game/arena/explosive_barrel.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/time/tween.h"
#include "game/core/frame_task_runner.h"
#include "game/core/utils.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/vehicles/ai/ai_library.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(ExplosiveBarrel)
REGISTER_TYPE(ExplosiveBarrelLocal)

namespace {
constexpr float FreeSpace = 5;  // metres around it without cars, for it to come back
constexpr float FallHeight = 20;
}  // namespace

void ExplosiveBarrelBase::Describe(Description& d) {
  FIELDS(d, ExplosiveBarrelBase, _particleMap, _damageRadius, _damage, _respawnRate, _respawnAnimation);
}

void ExplosiveBarrelBase::Init(int, GameManager& gameManager) { _gameManager = &gameManager; }
void ExplosiveBarrelBase::OnCreate() { _place = GetTransform().LocalPosition(); }
void ExplosiveBarrelBase::OnDestroy() { FrameTaskRunner::DestroyRunner(_respawnTaskID, false); }

// ---- Explosion.

void ExplosiveBarrelBase::OnTriggerBegin(Collider& other) {
  const Car* car = other.GetObject().FindUp<Car>();
  if (!car || !car->LocalControl() || !_gameManager) return;
  HurtCarsAround();
  UpdateBarrelState(false);
}

void ExplosiveBarrelBase::HurtCarsAround() const {
  const Vector3 position = GetTransform().Position();
  GameManager::CarBuffer cars;
  const int count = _gameManager->OverlapSphereCarsNoAlloc(position, _damageRadius, cars, true);
  for (int i = 0; i < count; ++i) {
    Car& car = *cars[i];
    if (!car.LocalControl() || car.ImmuneToBarrel()) continue;
    car.SetUnresponsive(0.5f, true, true, true);
    car.RigidBody().AddExplosion(15, position + Vector3::Up, 10);
    car.AddLife(-_damage, -1, DamageContext::Barrel, true, PowerupType::None, false);
  }
}

void ExplosiveBarrelBase::DestroyBarrel(bool synchronise) {
  if (_destroyed) return;
  _destroyed = true;
  if (synchronise) return GetObject().SetActive(false);
  _particleMap.Spawn(GetTransform().Position());
  ExplodeBarrel();
  _startRespawnTime = GetApp().Part<RelayClient>().Time();
  BeginRespawn(_respawnRate);
}

void ExplosiveBarrelBase::ExplodeBarrel() {
  _particleMap.Spawn(GetTransform().Position());  // again, for a denser effect
  GetObject().SetActive(false);
}

// ---- Return.

void ExplosiveBarrelBase::BeginRespawn(float wait) {
  FrameTaskRunner::DestroyRunner(_respawnTaskID, true);
  _respawnTaskID = FrameTaskRunner::RunOnce(Respawn(wait), this);
}

Routine ExplosiveBarrelBase::Respawn(float time) {
  do {
    co_await Seconds(time);
  } while (_gameManager->CheckSphereCars(GetTransform().Position(), FreeSpace));
  BeginReturn();
  UpdateBarrelState(true);
}

void ExplosiveBarrelBase::BeginReturn() {
  Stand();
  if (_respawnAnimation) Drop();
}

void ExplosiveBarrelBase::Stand() {
  GetObject().SetActive(true);
  _destroyed = false;
}

void ExplosiveBarrelBase::Drop() {
  auto start = [] { return FallHeight; };
  auto fall = [this](float height) { FallTo(height); };
  _lastSpark = 0;
  GetApp().Part<Tweens>().To(this, start, fall, 0, 2).Ease(Ease::OutBounce);
}

void ExplosiveBarrelBase::FallTo(float height) {
  GetTransform().SetLocalPosition(_place + Vector3::Up * height);
  const double now = GetApp().clock.Now();
  if (height >= 0.5f || now - _lastSpark <= 0.25) return;
  _lastSpark = now;
  ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::FX_SPARK_ID, GetTransform().Position());
}

// ---- The shared barrel.

void ExplosiveBarrel::Init(int index, GameManager& gameManager) {
  ExplosiveBarrelBase::Init(index, gameManager);
  _index = index;
  if (GetObject().IsActiveInScene()) BecomeHazard();
}

void ExplosiveBarrel::BecomeHazard() {
  _bots = _gameManager->AILibrary();
  if (_bots) _bots->AddHazard(GetTransform());
}

void ExplosiveBarrel::OnEnable() {
  if (_gameManager) BecomeHazard();
}

void ExplosiveBarrel::OnDisable() {
  if (_bots) _bots->RemoveHazard(GetTransform());
  _bots = nullptr;
}

// Several cars may touch it before the room confirms that it exploded.
void ExplosiveBarrel::OnTriggerBegin(Collider& other) {
  if (!_isSetOff) ExplosiveBarrelBase::OnTriggerBegin(other);
}

void ExplosiveBarrel::UpdateBarrelState(bool state) {
  _isSetOff = !state;
  _gameManager->UpdateBarrelState(*this, state);
}

void ExplosiveBarrel::DoRespawn() {
  if (!_destroyed) return;
  const double elapsed = Utils::ComputeServerTimeDifference(_startRespawnTime);
  BeginRespawn(std::max(0.0f, _respawnRate - static_cast<float>(elapsed)));
}

void ExplosiveBarrel::ReturnWithOthers() {
  _isSetOff = false;  // also if it never exploded, as the connection broke before the room could confirm it
  if (!_destroyed) return;
  FrameTaskRunner::DestroyRunner(_respawnTaskID, false);
  BeginReturn();
}

// ---- The local barrel.

void ExplosiveBarrelLocal::OnStart() {
  if (GameManager* manager = GameManager::Instance()) Init(0, *manager);
}

void ExplosiveBarrelLocal::UpdateBarrelState(bool state) {
  if (!state) DestroyBarrel(false);
}
