#include "game/powerups/power_up_pool.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"

REGISTER_TYPE(PowerUpPool)

Ref<PowerUpPool> PowerUpPool::Instance() {
  static PerApp<Ref<PowerUpPool>> instance;
  if (!*instance) instance = App::Current().Objects().FindFirst<PowerUpPool>();
  return *instance;
}

BasePowerup* PowerUpPool::FetchPowerup(PowerupType, int) { return nullptr; }
QueuedPowerup* PowerUpPool::FetchQueuedPowerUpBox(const Vector3&, const Quaternion&) { return nullptr; }
