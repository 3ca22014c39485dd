// Puts copies of something on the ground around it, in a spiral, as often as it is told.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"
#include "engine/object/scene_object.h"

class Description;

class ObjectSpawner : public Component {
 public:
  static void Describe(Description& d);

  int Spawn();  // tells how many found a place; earlier ones stay
  void Clear();
  void Break();            // what they consist of falls apart
  int GetRBCount() const;  // bodies in each, those of inactive parts too
  int GetSpawnCount() const { return static_cast<int>(_spawnedObjects.size()); }
  void SetSpawnSpread(float spread) { radiusScale = spread; }
  void SetAmount(int copies) { amount = copies; }

  float radiusScale = 4;
  int amount = 200;

 private:
  Ref<Template> _objectToSpawn;
  std::vector<Ref<SceneObject>> _spawnedObjects;
};

// Lets one fall again and again, turned at random.
class CubeSpawner : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<Template> CubePrefab;
  float Interval = 0.5f;  // seconds
  float _timer = 0;
};
