// A pad that speeds up cars which cross it in its own direction.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;

class BoostZone : public Component {
 public:
  static void Describe(Description& d);

  void OnCreate() override;
  void OnTriggerStay(Collider& other) override;

 private:
  float _boostAmount = 50;      // target speed
  float _minBoostRange = 0.8f;  // how well a car must be aligned with it, 0 to 1; at least 0.5
  Vector3 _forward;             // on the ground
};
