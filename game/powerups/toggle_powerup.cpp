#include "game/powerups/toggle_powerup.h"

#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

void TogglePowerup::Describe(Description& d) {
  TimedPowerup::Describe(d);
  FIELDS(d, TogglePowerup, _runInPhysicsLoop, _objectsToEnable, _cancelProjectile, _spawnOffset, _persistent);
}

void TogglePowerup::Init(Car& owner, int weaponLevel, Type powerupType, int modifierConfiguration) {
  TimedPowerup::Init(owner, weaponLevel, powerupType, modifierConfiguration);
  SetToggleEnabled(false);
}

void TogglePowerup::Run() {
  SetToggleEnabled(true);
  TimedPowerup::Run();
}

void TogglePowerup::SetToggleEnabled(bool enabled) {
  if (auto audio = AudioManager::Instance()) {
    if (enabled) {
      audio->RunSoundLoop(PowerupType(), GetTransform());
    } else {
      audio->StopSoundLoop(PowerupType(), GetTransform());
    }
  }
  for (auto& object : _objectsToEnable) Show(object, enabled);
  if (_runInPhysicsLoop) Owner()->ResetCentreOfMass();
}

void TogglePowerup::FitToCar(float relativeScale) {
  const float size = Length(Owner()->AABB().Size()) * relativeScale;
  for (auto& object : _objectsToEnable) {
    if (object) object->GetTransform().SetLocalScale(Vector3::One * size);
  }
}

void TogglePowerup::SecondAction() {
  UpdateState(Trigger::Disable);
  SendProjectile();
}

void TogglePowerup::SendProjectile() {
  auto manager = ProjectileManager::Instance();
  if (!manager || !_cancelProjectile.IsSet()) return;
  const Transform& place = GetTransform();
  const Vector3 position = place.Position() + place.Rotation() * _spawnOffset;
  const Table shot{{Shot::KEY_POWERUPTYPE, PowerupType()},
                   {Shot::KEY_FORWARD, VectorExtensions::GetXZ(place.Forward())}};
  if (_persistent) {
    return manager->RPCPersistent(_cancelProjectile, position, Owner()->ViewID(), TimeLeft(), shot);
  }
  Table whole{{Shot::KEY_PROJECTILE, _cancelProjectile.Index()},
              {Shot::KEY_ORIGIN, position},
              {Shot::KEY_TOGGLE_OWNER, Owner()->ViewID()},
              {Shot::KEY_TOGGLE_VELOCITY, Owner()->VelocityVector()}};
  whole.Merge(shot);
  manager->RPC(PROJECTILE_RPC, NetworkTargets::AllViaServer, whole);
}

void TogglePowerup::CreateProjectile(const Table& shot, const NetworkMessageInfo& info) {
  const auto index = shot.Get<uint8_t>(Shot::KEY_PROJECTILE);
  AbstractSpawnableWeapon& weapon = ProjectilePool::FetchProjectileFromPool(index, Vector3::Zero, Quaternion::Identity);
  weapon.ProjectileIndex = index;
  weapon.OwnerViewID = shot.Get<int>(Shot::KEY_TOGGLE_OWNER);
  weapon.TimeStamp = info.sendTime;
  weapon.Begin(shot);
}
