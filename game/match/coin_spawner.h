// A place of the arena where a crown may stand.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "game/effects/particle_map.h"
#include "game/vehicles/ai/bot_scannable.h"

class Car;
class Collider;
class Description;
class GameManager;

class CoinSpawner : public Component, public IBotScannable {
 public:
  static void Describe(Description& d);

  int Group() const { return _group; }  // 0 in ordinary matches; the tutorial has more
  int Index() const { return _index; }
  bool Visible() const { return _visible; }
  void Init(int index, GameManager& gameManager);
  void Collect(bool state, bool synchronise);  // state: a crown is here; synchronise: without effects
  void CollectByCar(Car& car);
  void Restore();  // shows the crown again, after a request without success

  Transform& Place() override { return GetTransform(); }
  bool LocalCollected() const override;
  uint8_t Weight() const override { return 0; }

  void OnCreate() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  void Show(bool visible);

  int _group = 0;
  std::vector<Ref<SceneObject>> _visibleObjects;
  ParticleMap _hitParticleMap;
  Ref<Collider> _collider;
  Ref<GameManager> _gameManager;
  int _index = 0;
  bool _visible = false;
};
