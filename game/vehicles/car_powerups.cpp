#include "game/vehicles/car_powerups.h"

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/power_up_pool.h"
#include "game/vehicles/car.h"
#include "game/vehicles/queued_powerup.h"

void CarPowerups::Create(PowerupType newType, int level, int configuration) {
  Log& log = _car.GetApp().log;
  if (held) return log.Warning("Trying to create another power up", _car.GetObject().Name());
  if (auto audio = AudioManager::Instance()) audio->CollectPowerup(_car, AudioManager::CollectOutcome::success);
  held = PowerUpPool::FetchPowerup(newType, level - 1);
  if (held) {
    held->Init(_car, level, newType, configuration);
  } else {
    log.Warning("Failed to find power up " + NameOf(newType), _car.GetObject().Name());
  }
}

void CarPowerups::Queue(PowerupType newType) {
  if (_box) _box->DestroyMe();
  _box = nullptr;
  _queued = newType;
  if (_queued == PowerupType::None) return;
  if (auto audio = AudioManager::Instance()) audio->CollectPowerup(_car, AudioManager::CollectOutcome::queue);
  _box = PowerUpPool::FetchQueuedPowerUpBox(_car.GetTransform().Position(), Quaternion::Identity);
  if (_box) _box->Init(_car.GetTransform(), _car.GetAttachPoint("rear"), _queued);
}

void CarPowerups::Clear() {
  type = PowerupType::None;
  modifierConfiguration = 0;
  Queue(PowerupType::None);
  if (held) held->ReturnToPool();
  held = nullptr;
}
