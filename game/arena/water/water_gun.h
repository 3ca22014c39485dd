// Stands in the arena and puts out the fires of cars that drive past it.
#pragma once

#include "game/vehicles/damage_zone_neutralizer_base.h"

class WaterGun final : public DamageZoneNeutralizerBase {
 public:
  static void Describe(Description& d);

  void OnStart() override;
  void OnFrame() override;
  void OnTriggerStay(Collider& other) override;

 private:
  Ref<SceneObject> _indicatorRing;  // shown while the player's own car burns
};
