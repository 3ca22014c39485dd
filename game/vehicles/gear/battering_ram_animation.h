// Also throws off the cars that this vehicle's ram hurts.
#pragma once

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"

class Car;
class Description;

class BatteringRamAnimation final : public Component {
 public:
  static void Describe(Description& d);

  void RPCPlayRamAnimation() { _animation->Play(); }

  void OnStart() override;
  void OnDestroy() override;

 private:
  void RegisterCarCollisionDamageReceiver(Car& car);
  void OnCollisionDamage(Car& receiver, Car& performer, bool damage, Vector3 relativeVelocity);

  Ref<ClipPlayer> _animation;
  Ref<Car> _car;
};
