// A crown that a destroyed car has dropped. It belongs to the room, and flies to the same place on every peer.
#pragma once

#include "engine/math/curve.h"
#include "engine/network/network_view.h"
#include "engine/object/component.h"
#include "engine/object/scene_object.h"
#include "game/effects/particle_map.h"
#include "game/vehicles/ai/bot_scannable.h"

class Car;
class Collider;
class Description;

class CoinDrop : public Component, public NetworkInstantiated, public IBotScannable {
 public:
  static void Describe(Description& d);

  void OnNetworkInstantiate(const NetworkMessageInfo& info) override;
  void Init(const Vector3& direction, bool animate);
  void CollectByCar(Car& car);
  void RPCCollectCoin(const NetworkMessageInfo& info);

  Transform& Place() override { return GetTransform(); }
  bool LocalCollected() const override;
  uint8_t Weight() const override { return _weight; }

  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  void DoAnimation(const Vector3& target, bool animate);
  void SetHeight(float height);
  NetworkView& View() const { return *GetObject().Find<NetworkView>(); }

  Vector2 _distanceSpread{2, 5};
  float _speed = 1;  // of the flight
  float _spinAmount = 1;
  int _value = 1;  // in points
  Ref<Transform> _modelRoot;
  Ref<Transform> _heightTransformOffset;
  Curve _animationCurve;
  float _colliderEnableTime = 0.25f;
  ParticleMap _collectParticle;
  Ref<Collider> _localCollider;
  Ref<Car> _car;  // that touched it last
  bool _collectedByOther = false;
  uint8_t _weight = 0;
  float _height = 0;
};
