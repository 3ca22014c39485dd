#include "game/powerups/weapons/bullet.h"

#include <cmath>

#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(Bullet)
REGISTER_TYPE(BulletDamageModifier)
REGISTER_TYPE(BulletSizeModifier)

void Bullet::Describe(Description& d) {
  AbstractSpawnableWeapon::Describe(d);
  d.Field("_bulletDamage", &Bullet::BulletDamage)
      .Field("_baseScale", &Bullet::BaseScale)
      .Field("_shotSpeed", &Bullet::_shotSpeed)
      .Field("_life", &Bullet::_life)
      .Field("_bounceCurve", &Bullet::_bounceCurve)
      .Field("_bounceTime", &Bullet::_bounceTime)
      .Field("_maxClimbAngle", &Bullet::_maxClimbAngle)
      .Field("_bulletHeightOffset", &Bullet::_bulletHeightOffset)
      .Field("_bulletDestroyParticle", &Bullet::_bulletDestroyParticle);
}

void Bullet::OnCreate() { _rigidBody = GetObject().Find<RigidBody>(); }

// What cancelled power-ups fire comes with direction and velocity under other numbers.
void Bullet::Init(const Table& shot) {
  AbstractSpawnableWeapon::Init(shot);
  const auto position = shot.Get<Vector3>(Shot::KEY_ORIGIN);
  const bool isToggle = !shot.Has(Shot::KEY_VELOCITY);
  _velocity = shot.Get<Vector3>(isToggle ? Shot::KEY_TOGGLE_VELOCITY : Shot::KEY_VELOCITY);
  _powerupType = shot.Get<PowerupType>(Shot::KEY_POWERUPTYPE);
  Transform& place = GetTransform();
  place.SetPosition(position);
  place.SetForward(shot.Get<Vector3>(Shot::KEY_FORWARD));
  place.SetLocalScale(place.LocalScale() * BaseScale);
  RayHit ground;
  const Ray down{position + Vector3::Up, Vector3::Down, 30, PhysicsUtility::GroundMask()};
  if (GetApp().Part<Physics>().Raycast(down, ground)) _floorDistance = Distance(position, ground.point);
  _lastHeight = position.y;
  Start(EndInTime());
  if (auto audio = AudioManager::Instance()) audio->PUTurret(position, Definition().sound);
}

Routine Bullet::EndInTime() {
  co_await Seconds(_life);
  ReturnToPool();
}

bool Bullet::FindGround(float& height) const {
  constexpr float Reach = 20;
  RayHit ground;
  const Ray down{_rigidBody->Position() + Vector3::Up * Reach, Vector3::Down, 2 * Reach, PhysicsUtility::GroundMask()};
  if (!GetApp().Part<Physics>().Raycast(down, ground)) return false;
  height = ground.point.y;
  return true;
}

void Bullet::OnStep() {
  constexpr float FallSpeed = 20, DriftLoss = 0.5f;  // metres per second; part of the drift, per second squared
  const auto step = static_cast<float>(Clock::StepLength);
  _time += step;
  float ground = 0;
  if (!FindGround(ground)) return ReturnToPool();
  const float bounce = _bounceCurve.Evaluate(_time / _bounceTime);
  const float wanted = ground + _bulletHeightOffset + bounce * (_floorDistance - _bulletHeightOffset);
  const float height = MoveTowards(_lastHeight, wanted, FallSpeed * step);
  _velocity = Lerp(_velocity, Vector3::Zero, _time * DriftLoss);
  Vector3 way = (_velocity + GetTransform().Forward() * _shotSpeed) * step;
  way.y = height - _lastHeight;
  const float climb = std::atan2(way.y, Dot(way, way)) * RadiansToDegrees;
  if (climb > _maxClimbAngle) return ReturnToPool();
  const Vector3 position = _rigidBody->Position();
  _rigidBody->MoveTo({position.x + way.x, height, position.z + way.z});
  _lastHeight = height;
}

void Bullet::OnTriggerBegin(Collider& other) {
  Car* car = Victim(other);
  if (!car) return;
  car->AddLife(-BulletDamage, OwnerViewID, DamageContext::PowerUp, true, _powerupType, false);
  ReturnToPool();
}

void Bullet::OnProjectileReturnToPool() { _bulletDestroyParticle.Spawn(GetTransform().Position()); }
