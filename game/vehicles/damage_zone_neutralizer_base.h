// Base of what puts out the fires of some power-ups: water guns, the hoses of fire engines.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/object/transform.h"
#include "engine/physics/rigid_body.h"
#include "game/core/powerup_type.h"

class Car;
class Description;

class DamageZoneNeutralizerBase : public Component {
 public:
  static void Describe(Description& d);

  float ExtinguishTime() const { return _extinguishTime; }  // seconds that it takes
  bool CanNeutralize(PowerupType type) const;
  bool IsVehicleCandidateVictim(const Car* car) const;  // it burns with something that this puts out
  virtual bool IsOwnedBy(const Car&) const { return false; }
  // Shows the water. body: null if the fire lies on the ground.
  void NeutralizeDamageZone(Transform& damageZone, RigidBody* body) { _neutralizeDamageZoneEvent(damageZone, body); }

 private:
  std::vector<PowerupType> _neutralizePowerupTypes;
  float _extinguishTime = 0.5f;
  WiredEvent<Ref<Transform>, Ref<RigidBody>> _neutralizeDamageZoneEvent;
};
