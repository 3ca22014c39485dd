// Drives a human player's vehicle: on that player's own machine by keys, elsewhere not at all.
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "game/vehicles/vehicle_controller.h"

class CarEngine;
class PlayerMissions;

class PlayerCar : public AbstractVehicleController, public IPlayerCar {
 public:
  explicit PlayerCar(Car& vehicle);
  ~PlayerCar() override;

  bool Blinded = false;  // by a flash that covers this player's screen

  CarEngine* Engine();  // as it is heard; none but on the player's own machine

  void OnFrame() override;
  void SteerCar() override;
  void OnDestroy() override;
  void GotPowerUp(PowerupType type, int prestigeLevel, bool queued, bool showText) override;
  void AddPoint(int points, PointType type) override;
  void AddKillPoint(KillType type, PowerupType powerup, int victimViewId) override;
  void OnHitProp() override;
  void OnDamage(DamageContext context) override;
  void OnHealthChanged(int health, int delta) override;
  void OnCollisionDamageReceived(bool damaged, const Vector3& relativeVelocity) override;
  void OnHealthPickupGet(int health) override;

 private:
  std::unique_ptr<CarEngine> _engine;
  std::unique_ptr<PlayerMissions> _missions;  // none but on the player's own machine
  Vector3 _lastPosition;
};
