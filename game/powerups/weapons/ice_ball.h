// A ball of ice that is lobbed ahead, grows while it rolls along the ground, and freezes the first vehicles that it
// hits there. Does no damage.
#pragma once

#include <vector>

#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"

class IceBall final : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);

  float MaxSize = 12;  // diameter in metres when the size curve is 1

  void OnFrame() override;

 protected:
  void Init(const Table& shot) override;

 private:
  Routine LifeCycle();
  Vector3 Fly(float step, float forwardStep);
  Vector3 Roll(float step, float forwardStep);
  void LookForCars();
  void HitPlayer(Car& car);
  Routine FreezeEffect(Ref<Car> car);
  void Break();
  float Size() const { return _sizeCurve.Evaluate(_initialTime) * MaxSize; }

  // Set in its template. Times in seconds, speeds in metres per second.
  int _freezeTime = 2;
  float _life = 5;
  Curve _sizeCurve, _speedCurve;  // by its age; the second one ends when the ball reaches the top speed of its vehicle
  Ref<SceneObject> iceBallModel;
  float _minSpeed = 6;
  float _checkCollisionPeriod = 0.5f;
  float _gravity = -9.8f;
  Ref<SceneObject> _groundEffectRoot;  // shown while it rolls
  Curve _bounceCurve;                  // height of the model by the time since it landed

  float _horizontalSpeed = 0, _maxHorizontialSpeed = 0, _verticalSpeed = 0;
  float _initialTime = 0;         // its age
  float _checkCollisionTime = 0;  // since the last check for cars
  bool _hitGround = false;
  float _hitGroundTime = 0;
  bool _hasFrozen = false;
};

class IceBallSizeModifier final : public WeaponNumberModifier<IceBall, float> {
 public:
  IceBallSizeModifier() : WeaponNumberModifier(&IceBall::MaxSize, 2) {}
};
