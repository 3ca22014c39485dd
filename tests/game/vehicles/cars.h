// An open plain with cars that drive as a test says.
#pragma once

#include <functional>
#include <string>

#include "engine/math/vector.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

class App;
class Peers;

void MakePlain(App& app);       // ground, game manager and, where the App is in no room, one offline
App& AddToPlain(Peers& peers);  // one more player, in the room "plain"

// Created by the peer that `app` belongs to. Without a named driver nobody steers, and the car drives straight on.
Car& SpawnCar(App& app, const std::string& vehicle, const Vector3& position = {}, float yaw = 0,
              VehicleController driver = VehicleController::Tester, int prestige = 5);

// Steers by a function that runs in each frame.
class TestDriver final : public AbstractVehicleController, public IAICar {
 public:
  using Steering = std::function<void(Car&)>;
  TestDriver(Car& car, Steering steering) : AbstractVehicleController(car), _steering(std::move(steering)) {}
  void SteerCar() override { _steering(Vehicle()); }

  void AddKillPoint(KillType type, PowerupType powerup, int) override { kills.emplace_back(type, powerup); }
  std::vector<std::pair<KillType, PowerupType>> kills;

 private:
  Steering _steering;
};
TestDriver& Drive(
    Car& car, TestDriver::Steering steering = [](Car&) {});  // straight on by default
