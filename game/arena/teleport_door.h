// A pipe: cars that drive in vanish, and shoot out of one of its exits some seconds later. The car's own peer draws the
// exit and tells the others by a call through the car.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "game/effects/particle_map.h"

class Car;
class Description;
class PlayAnimation;
class Table;

class TeleportDoor : public Component {
 public:
  static constexpr int TELEPORT_DOOR_RPC_ID = 1;  // marks the calls of doors among those that cars receive
  static void Describe(Description& d);

  void OnStart() override;
  void OnDestroy() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerStay(Collider& other) override;
  void OnTriggerEnd(Collider& other) override;

 private:
  struct TeleportExit {
    static void Describe(Description& d);
    Ref<Transform> teleportExit;
    Ref<Transform> cameraTarget;       // where the player's camera looks in the meantime
    Ref<PlayAnimation> playAnimation;  // runs in the meantime
  };
  struct TeleportTriggerTimer {
    Ref<Car> car;
    double enterTime;
  };
  void OnAddCar(Car& car);
  void OnRemoveCar(Car& car);
  void RpcCallback(const Table& table, Car& car);
  Routine Teleport(Ref<Car> car, int exitIndex);
  void Vanish(Car& car, const TeleportExit& exit);
  void Appear(Car& car, const TeleportExit& exit);
  void SetWatching(const TeleportExit& exit, Transform* target, bool isInTransit) const;

  int _index = -1;  // unique for each door of a level; -1: closed
  std::vector<TeleportExit> _teleportExits;
  Ref<Transform> teleportCarPark;  // where cars are kept in the meantime; may be null
  float _triggerStayTime = 0.1f;   // seconds
  float _waitTime = 3;
  float _outSpeed = 20;  // metres per second
  // Cars, barrels and mines this close to the exit are destroyed. Metres.
  float _telefragRadius = 3, barrelDestroyRadius = 2.5f, landMineDestroyRadius = 2.5f;
  ParticleMap _enterParticle, _exitParticle;
  std::vector<TeleportTriggerTimer> _teleportTriggerTimers;  // cars of this peer in the door
};
