// Progress until the car's equipment drops its next projectile.
#pragma once

#include "game/arena/indicators/time_indicator.h"

class ProjectileSpawner;

class ProjectileSpawnerTimeIndicator final : public TimeIndicator {
 public:
  static void Describe(Description& d);
  float Progress() const override;

 private:
  Ref<ProjectileSpawner> _spawner;
};
