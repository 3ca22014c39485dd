// The nozzle on a fire engine's roof: it aims at whoever burns nearby, and sprays where its neutraliser finds a fire.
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
  Vector3 Lead() const;  // where the target will be when the water gets there, seen from where it is
  Car* FindNearestCar(const Car& excludedCar, const Vector3& position, float distance) const;
  float GetRotateAngle(const Vector3& target) const;

  // Set in its template.
  Ref<Transform> _waterHead;
  Ref<Car> _owner;
  float _responseDistance = 20;        // metres
  float _waterStreamTime = 0.5f;       // seconds of one spray
  float _waterStreamReachTime = 0.5f;  // seconds until the water is there
  float _waterSteamAccleration = 1;    // of the stream, to reach as far as the fire
  float _rotationSpeed = 300;          // degrees per second
  bool _onlyAimFollowVictim = true;    // at who burns
  Ref<ParticleSystem> _streamParticle, _vapourParticle;

  Quaternion _originLocalRotation;
  Ref<Transform> _currentTarget;
  Ref<RigidBody> _currentTargetRigidbody;
  RoutineHandle _sprayRoutine;
};
