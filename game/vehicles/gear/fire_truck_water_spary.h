// The nozzle on a fire engine's roof: aims at burning cars nearby, and sprays at the fire that its neutraliser finds.
#pragma once

#include "engine/math/quaternion.h"
#include "engine/object/component.h"

class Car;
class Description;
class ParticleSystem;
class RigidBody;
class Transform;

class FireTruckWaterSpary final : public Component {
 public:
  static void Describe(Description& d);

  void DistinguishFire(Ref<Transform> fireTransform, Ref<RigidBody> rigidBody);

  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  Routine Spray();
  void EndSpray();
  void AdaptReach();
  Vector3 Lead() const;  // how far the target will move until the water arrives
  Car* FindNearestCar(const Car& excludedCar, const Vector3& position, float distance) const;
  float GetRotateAngle(const Vector3& target) const;

  // Set in its template.
  Ref<Transform> _waterHead;
  Ref<Car> _owner;
  float _responseDistance = 20;        // metres
  float _waterStreamTime = 0.5f;       // seconds of one spray
  float _waterStreamReachTime = 0.5f;  // seconds until the water arrives
  float _waterSteamAccleration = 1;    // of the stream, until it reaches the fire
  float _rotationSpeed = 300;          // degrees per second
  bool _onlyAimFollowVictim = true;    // aims only at burning cars
  Ref<ParticleSystem> _streamParticle, _vapourParticle;

  Quaternion _originLocalRotation;
  Ref<Transform> _currentTarget;
  Ref<RigidBody> _currentTargetRigidbody;
  RoutineHandle _sprayRoutine;
};
