// Components on the object of a WeaponSpawner that choose the start and direction of each volley.
#pragma once

#include <vector>

#include "engine/math/quaternion.h"
#include "engine/object/component.h"
#include "engine/object/transform.h"

class Description;

// The first volley goes straight on; the others vary at random.
class TurretSpawnGuideModifier : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  std::vector<Ref<Transform>> GetSpawnGuides(int volley);

  Ref<Transform> _spawnGuide;
  float _swingAngle = 15;  // degrees; standard deviation: two of three volleys stay within it
  Quaternion _originRotation;
};

// Uses the guides in turn.
class HealthSpawnGuideModifier : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  std::vector<Ref<Transform>> _healthSpawnGuide;
};
