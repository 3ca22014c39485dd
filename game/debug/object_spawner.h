// Places copies of a template on the ground around it, in a spiral.
#pragma once

#include <vector>

#include "engine/content/template.h"
#include "engine/object/component.h"
#include "engine/object/scene_object.h"

class Description;

class ObjectSpawner : public Component {
 public:
  static void Describe(Description& d);

  int Spawn();  // returns the number of copies placed; earlier copies stay
  void Clear();
  void Break();            // makes their parts fall apart
  int GetRBCount() const;  // bodies in each copy, including inactive parts
  int GetSpawnCount() const { return static_cast<int>(_spawnedObjects.size()); }
  void SetSpawnSpread(float spread) { radiusScale = spread; }
  void SetAmount(int copies) { amount = copies; }

  float radiusScale = 4;
  int amount = 200;

 private:
  Ref<Template> _objectToSpawn;
  std::vector<Ref<SceneObject>> _spawnedObjects;
};

// Drops a copy at intervals, with a random rotation.
class CubeSpawner : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<Template> CubePrefab;
  float Interval = 0.5f;  // seconds
  float _timer = 0;
};
