// Sounds of power-ups.
#include <charconv>

#include "engine/audio/audio.h"
#include "engine/object/app.h"
#include "engine/object/transform.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"

namespace {

// Returns 0 if the text is no number.
int ToLevel(const std::string& text) {
  int level = 0;
  std::from_chars(text.data(), text.data() + text.size(), level);
  return level;
}

}  // namespace

void AudioManager::CollectPowerup(Car& car, CollectOutcome outcome) {
  const Vector3 pos = car.GetTransform().Position();
  if (!IsPositionOnScreen(pos)) return;
  const char* group = outcome == CollectOutcome::success ? "PowerupCollectSuccess"
                      : outcome == CollectOutcome::queue ? "PowerupCollectQueue"
                      : outcome == CollectOutcome::fail  ? "PowerupCollectFail"
                                                         : "PowerupCollect";
  car.IsLocalPlayer() ? PlayAt(group, pos) : PlayAt(group, pos, 0.5f, 0.7f);
}

void AudioManager::InitiateQueuedPowerup(const Vector3& pos) {
  if (IsPositionOnScreen(pos)) PlayAt("PowerupCollectSuccess", pos);
}

// From the second level on, weapons have an additional layer of sound.
void AudioManager::PlayLevelLayer(int weaponLevel, const Vector3& pos) {
  if (weaponLevel == 2) PlayAt("PULayerFire", pos);
  if (weaponLevel == 3) PlayAt("PULayerElectric", pos);
  if (weaponLevel >= 4) PlayAt("PULayerMagic", pos);
}

void AudioManager::TriggerPowerup(PowerupType powerupType, Transform& tf, int weaponLevel) {
  const Vector3 pos = tf.Position();
  switch (powerupType) {
    using enum PowerupType;
    case Boost:
    case BoostSuperHero:
      return PlayAt("PUBoostCharge", pos);
    case Turret:
    case TurretLeft:
    case TurretRight:
    case TurretRear:
    case TurretLeftDouble:
    case TurretRightDouble:
      return PlayAt("PUTurretChargeLight", pos);
    case TurretSuper:
    case TurretSurround:
      return PlayWith("PUTurretCharge", tf);
    case HomingMissile:
    case HomingMissileMultiTargets:
      return PlayAt("PUHomingFire", pos);
    case Health:
      return PlayAt("PUHealthTrigger", pos);
    case Shield:
      PlayLevelLayer(weaponLevel, pos);
      return PlayWith("PUShieldOn", tf);
    case Spikes:
      PlayLevelLayer(weaponLevel, pos);
      return PlayAt("PUSpikes", pos);
    case LandMine:
      return PlayAt("PULayTrap", pos);
    case Teleport:
      return PlayWith("PUTeleportCharge", tf);
    case ShockShield:
      if (weaponLevel >= 2) PlayAt("PUFlameThrowerFire", pos);
      return;
    case RailGun:
      return PlayAt("PURailGunCharge", pos);
    case FreezeCannon:
      PlayAt("PUTurret", pos);
      PlayLevelLayer(weaponLevel, pos);
      return PlayAt("PUFreezeCannon", pos);
    case Trebuchet:
      return PlayAt("PUTrebuchet", pos);
    case ShockShieldDragon:
      return PlayAt("PUDragonFire", pos);
    default:
      return;
  }
}

void AudioManager::ReTriggerPowerup(PowerupType powerupType, Transform& tf) {
  using enum PowerupType;
  if (powerupType == Shield) PUShieldOff(tf);
  if (powerupType == Spikes || powerupType == ShockShield || powerupType == ShockShieldDragon) {
    PlayAt("PULayTrap", tf.Position());
  }
}

void AudioManager::DisablePowerup(PowerupType powerupType, const Vector3& pos) {
  if (powerupType == PowerupType::Shield) PlayAt("PUShieldOff", pos);
}

void AudioManager::RunSoundLoop(PowerupType powerupType, Transform& tf) {
  using enum PowerupType;
  if (powerupType == Spikes) PUSpikesOn(tf);
  if (powerupType == ShockShield || powerupType == ShockShieldDragon) {
    PUFlameThrowerOn(tf, powerupType == ShockShieldDragon);
  }
}

void AudioManager::StopSoundLoop(PowerupType powerupType, Transform& tf) {
  using enum PowerupType;
  if (powerupType == Spikes) PUSpikesOff(tf);
  if (powerupType == ShockShield || powerupType == ShockShieldDragon) {
    PUFlameThrowerOff(tf, powerupType == ShockShieldDragon);
  }
}

void AudioManager::PUFlameThrowerOn(Transform& tf, bool isDeep) {
  PlayWith("PUFlameThrowerLoop", tf);
  if (isDeep) PlayWith("PUFlameThrowerLoopDeep", tf);
}

void AudioManager::PUFlameThrowerOff(Transform& tf, bool isDeep) {
  Stop("PUFlameThrowerLoop", tf);
  if (isDeep) Stop("PUFlameThrowerLoopDeep", tf);
}

void AudioManager::PURailGunFire(const Vector3& pos, const std::string& weaponLevel) {
  PlayAt("PURailGunFire", pos);
  PlayLevelLayer(ToLevel(weaponLevel), pos);
}

void AudioManager::PUTurret(const Vector3& pos, const std::string& weaponLevel) {
  PlayAt("PUTurret", pos);
  PlayLevelLayer(ToLevel(weaponLevel), pos);
}

void AudioManager::PUTeleportFire(Transform& tf, bool isPlayerCar) {
  PlayWith("PUTeleportFire", tf);
  if (isPlayerCar) PauseEngines();
}

void AudioManager::PUTeleportEnd(const Vector3& pos) {
  PlayAt("PUTeleportEnd", pos);
  UnpauseEngines();
}

void AudioManager::HitHealth(const Vector3& pos) {
  if (IsPositionOnScreen(pos)) PlayAt("HitHealth", pos);
}
