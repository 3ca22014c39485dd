// The bomb that a vehicle carries: it drops at the first collision that does damage.
#pragma once

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "game/powerups/weapons/projectile_library.h"

class Car;
class Description;

class BombCar final : public Component, public IArmed {
 public:
  static void Describe(Description& d);

  bool Fires(uint8_t projectileIndex) const override { return _bombProjectileMap.Is(projectileIndex); }
  void RPCDropBomb();

  void OnStart() override;
  void OnDestroy() override;

 private:
  void OnCollisionDamage(Car& one, Car& other, bool damage, Vector3 relativeVelocity);
  void DropBomb();

  WiredEvent<> _onBombDropped;
  Ref<SceneObject> _bombObject;  // as it is carried
  ProjectileMap _bombProjectileMap;

  Ref<Car> _car;
  bool _bombSpawned = false;
};
