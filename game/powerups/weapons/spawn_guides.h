// Components beside a spawner that choose from where, and to where, each volley goes.
#pragma once

#include <vector>

#include "engine/math/quaternion.h"
#include "engine/object/component.h"
#include "engine/object/transform.h"

class Description;

// The first volley goes straight on, the others more or less.
class TurretSpawnGuideModifier : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  std::vector<Ref<Transform>> GetSpawnGuides(int volley);

  Ref<Transform> _spawnGuide;
  float _swingAngle = 15;  // degrees: two of three volleys stay within it
  Quaternion _originRotation;
};

// One guide after the other, and again from the first.
class HealthSpawnGuideModifier : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  std::vector<Ref<Transform>> _healthSpawnGuide;
};
