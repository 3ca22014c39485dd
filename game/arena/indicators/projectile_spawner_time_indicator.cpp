#include "game/arena/indicators/projectile_spawner_time_indicator.h"

#include "engine/object/describe.h"
#include "game/powerups/weapons/projectile_spawner.h"

REGISTER_TYPE(ProjectileSpawnerTimeIndicator)

void ProjectileSpawnerTimeIndicator::Describe(Description& d) {
  TimeIndicator::Describe(d);
  FIELDS(d, ProjectileSpawnerTimeIndicator, _spawner);
}

float ProjectileSpawnerTimeIndicator::Progress() const { return _spawner->Progress(); }
