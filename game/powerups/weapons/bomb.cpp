#include "game/powerups/weapons/bomb.h"

#include "engine/object/app.h"
#include "engine/physics/physics.h"
#include "engine/time/tween.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/match/game_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(Bomb)
REGISTER_TYPE(BombDamageModifier)
REGISTER_TYPE(BombRadiusModifier)

void Bomb::Describe(Description& d) {
  AbstractSpawnableWeapon::Describe(d);
  FIELDS(d, Bomb, _animation);
  d.Field("_bulletDamage", &Bomb::BulletDamage);
  FIELDS(d, Bomb, _bounceTime, _collisionSize, _ball, _translateRoot, _indicator, _bombDestroyParticle);
}

void BombRadiusModifier::OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) {
  if (auto* bomb = dynamic_cast<Bomb*>(&weapon)) bomb->SetCollisionSize(bomb->CollisionSize() + _radiusOffset);
}

void Bomb::SetCollisionSize(float size) {
  _collisionSize = size;
  if (_indicator) _indicator->SetLocalScale({size, size, 1});
}

// The bomb's object is at the target from the start; only its model flies there.
void Bomb::Init(const Table& shot) {
  AbstractSpawnableWeapon::Init(shot);
  constexpr float Above = 10, Reach = 30, Height = 10;
  Transform& place = GetTransform();
  const Vector3 start = place.Position();
  const auto aim = shot.Get<Vector3>(Shot::KEY_POSITION);
  place.SetPosition(aim);
  if (shot.Has(Shot::KEY_POWERUPTYPE)) _powerupType = shot.Get<PowerupType>(Shot::KEY_POWERUPTYPE);

  RayHit ground;
  const Ray down{aim + Vector3::Up * Above, Vector3::Down, Reach, PhysicsUtility::GroundMask()};
  const bool hasGround = GetApp().Part<Physics>().Raycast(down, ground);
  const Vector3 landing = hasGround ? ground.point + Vector3::Up * 0.2f : aim;
  if (_indicator) _indicator->SetPosition(landing);

  _translateRoot->SetPosition(start);
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Move(*_translateRoot, landing, _bounceTime);
  const auto height = [this] { return _ball->LocalPosition().y; };
  const auto setHeight = [this](float y) { _ball->SetLocalPosition({0, y, 0}); };
  tweens.To(this, height, setHeight, Height, _bounceTime).Ease(_animation).OnComplete(this, &Bomb::Explode);
}

void Bomb::Explode() {
  const Vector3 place = GetTransform().Position();
  GameManager::CarBuffer cars;
  const int count = Game().OverlapSphereCarsNoAlloc(place, _collisionSize, cars, false);
  for (int i = 0; i < count; ++i) {
    if (cars[i]->ViewID() == OwnerViewID) continue;
    const Vector3 hit = cars[i]->GetTransform().Position();
    cars[i]->AddLife(-BulletDamage, OwnerViewID, DamageContext::PowerUp, true, _powerupType, false);
    ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::EXPLOSIONS_BULLET_HIT_ID, hit);
  }
  _bombDestroyParticle.Spawn(place + Vector3::Up * 0.5f);
  if (auto audio = AudioManager::Instance()) audio->HitTrebuchet(place);
  ReturnToPool();
}
