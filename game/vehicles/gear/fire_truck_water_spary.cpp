#include "game/vehicles/gear/fire_truck_water_spary.h"

#include <limits>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/particle_system.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(FireTruckWaterSpary)

void FireTruckWaterSpary::Describe(Description& d) {
  using T = FireTruckWaterSpary;
  FIELDS(d, T, _waterHead, _owner, _responseDistance, _waterStreamTime, _waterStreamReachTime, _waterSteamAccleration,
         _rotationSpeed, _onlyAimFollowVictim, _streamParticle, _vapourParticle);
  d.Operation("DistinguishFire", &T::DistinguishFire).ForShow();  // only shows water: the neutraliser ends fires
}

void FireTruckWaterSpary::OnStart() { _originLocalRotation = _waterHead->LocalRotation(); }

// ---- Aiming.

void FireTruckWaterSpary::OnFrame() {
  const Vector3 position = GetTransform().Position();
  Quaternion wanted = _originLocalRotation;
  if (_currentTarget) {
    wanted = wanted * Quaternion::AngleAxis(GetRotateAngle(_currentTarget->Position() + Lead()), Vector3::Up);
  } else if (const Car* car = FindNearestCar(*_owner, position, _responseDistance)) {
    wanted = wanted * Quaternion::AngleAxis(GetRotateAngle(car->GetTransform().Position()), Vector3::Up);
  }
  _waterHead->SetLocalRotation(
      RotateTowards(_waterHead->LocalRotation(), wanted, _rotationSpeed * GetApp().clock.Delta()));
}

Vector3 FireTruckWaterSpary::Lead() const {
  return _currentTargetRigidbody ? _currentTargetRigidbody->Velocity() * _waterStreamReachTime : Vector3::Zero;
}

Car* FireTruckWaterSpary::FindNearestCar(const Car& excludedCar, const Vector3& position, float distance) const {
  Car* nearest = nullptr;
  float best = distance * distance;
  for (Car* car : _owner->GameManager()->ActiveCars()) {
    const PowerupType type = car->CurrentPowerUpType();
    const bool isBurning = car->CurrentPowerupState() == PowerupState::Active &&
                           (type == PowerupType::ShockShield || type == PowerupType::ShockShieldDragon);
    if (car == &excludedCar || (_onlyAimFollowVictim && !isBurning)) continue;
    const float squared = LengthSquared(car->GetClosestOnAABB(position, false) - position);
    if (squared >= best) continue;
    best = squared;
    nearest = car;
  }
  return nearest;
}

// 0 is straight ahead, positive to the right.
float FireTruckWaterSpary::GetRotateAngle(const Vector3& target) const {
  const Vector3 way = VectorExtensions::GetXZ(target - _waterHead->Position());
  const float angle = Angle(VectorExtensions::GetXZ(GetTransform().Forward()), way);
  return Dot(way, GetTransform().Right()) < 0 ? -angle : angle;
}

// ---- Spraying.

void FireTruckWaterSpary::DistinguishFire(Ref<Transform> fireTransform, Ref<RigidBody> rigidBody) {
  EndSpray();
  _currentTarget = fireTransform;
  _currentTargetRigidbody = rigidBody;
  _sprayRoutine = Start(Spray());
}

Routine FireTruckWaterSpary::Spray() {
  _streamParticle->Play();
  _vapourParticle->Play();
  if (auto audio = AudioManager::Instance())
    audio->StartSpecial(GetTransform(), AudioManager::AudioSpecialType::firehose);
  for (const double end = GetApp().clock.Now() + _waterStreamTime; GetApp().clock.Now() < end && _currentTarget;) {
    AdaptReach();
    co_await EndOfFrame();
  }
  EndSpray();
}

// Pitches the stream up to make up for its fall, and changes its speed until it reaches the fire.
void FireTruckWaterSpary::AdaptReach() {
  Transform& stream = _streamParticle->GetTransform();
  const float fall = -GetApp().Part<Physics>().Gravity().y * _waterStreamReachTime * _waterStreamReachTime / 2;
  const float distance = Distance(_currentTarget->Position() + Lead(), stream.Position());
  const float pitch = stream.LocalEulerAngles().x * DegreesToRadians;
  const float reach = _streamParticle->startSpeed * std::cos(pitch) * _waterStreamReachTime;
  const float change = GetApp().clock.Delta() * _waterSteamAccleration;
  _streamParticle->startSpeed += reach > distance ? -change : change;
  stream.SetLocalEulerAngles({-std::atan2(fall, distance) * RadiansToDegrees - 15, 0, 0});
}

void FireTruckWaterSpary::EndSpray() {
  Stop(_sprayRoutine);
  if (auto audio = AudioManager::Instance()) {
    audio->StopSpecialInstantly(GetTransform(), AudioManager::AudioSpecialType::firehose);
  }
  _streamParticle->Stop();
  _vapourParticle->Stop();
  _streamParticle->startSpeed = 0;
  _currentTarget = nullptr;
  _currentTargetRigidbody = nullptr;
}

void FireTruckWaterSpary::OnDisable() { EndSpray(); }
