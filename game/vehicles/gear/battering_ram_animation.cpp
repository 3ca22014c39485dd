#include "game/vehicles/gear/battering_ram_animation.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/rigid_body.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(BatteringRamAnimation)

void BatteringRamAnimation::Describe(Description& d) {
  FIELDS(d, BatteringRamAnimation, _animation);
  d.RemoteCall("RPCPlayRamAnimation", &BatteringRamAnimation::RPCPlayRamAnimation);
}

// The event is raised by the cars that are hit, so this listens to all of them.
void BatteringRamAnimation::OnStart() {
  _car = GetObject().Find<Car>();
  GameManager& manager = *_car->GameManager();
  for (Car* car : manager.ActiveCars()) RegisterCarCollisionDamageReceiver(*car);
  manager.onCarSpawned.Add({this, &BatteringRamAnimation::RegisterCarCollisionDamageReceiver});
}

void BatteringRamAnimation::OnDestroy() {
  GameManager* manager = GameManager::Instance();
  if (!manager) return;
  for (Car* car : manager->ActiveCars()) {
    car->onCollisionDamageReceived.Remove({this, &BatteringRamAnimation::OnCollisionDamage});
  }
  manager->onCarSpawned.Remove({this, &BatteringRamAnimation::RegisterCarCollisionDamageReceiver});
}

void BatteringRamAnimation::RegisterCarCollisionDamageReceiver(Car& car) {
  car.onCollisionDamageReceived.Add({this, &BatteringRamAnimation::OnCollisionDamage});
}

void BatteringRamAnimation::OnCollisionDamage(Car& receiver, Car& performer, bool damage, Vector3) {
  if (!damage || _car != &performer) return;
  constexpr float Force = 10, Radius = 10;
  receiver.RigidBody().AddExplosion(Force, _car->GetTransform().TransformPoint(_car->GetAttachPoint("hood")), Radius);
  _car->NetworkView()->Call(&BatteringRamAnimation::RPCPlayRamAnimation, NetworkTargets::AllViaServer);
}
