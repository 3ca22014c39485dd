// Gets a car away from where it stands against its driver's will, be he a bot or a player who does not know what to do:
// it turns to the nearest way that is free, and backs off when it cannot turn.
#pragma once

#include <optional>

#include "engine/math/vector.h"
#include "game/vehicles/path_prediction.h"

class StuckRecovery {
 public:
  explicit StuckRecovery(const Car& car) : _car(car) {}

  // Asked whenever the driver steers. None while the car gets on by itself. wantsToDrive: else it stands as it should.
  // side: -1 or 1, where it had better turn.
  std::optional<BotSteering> Steering(bool wantsToDrive, float side);

 private:
  void Begin(float side);
  Vector3 FreeWay(float side) const;
  BotSteering Escape() const;

  const Car& _car;
  Vector3 _spot = Vector3::Down * 1000;  // where it last got ahead, and when
  double _spotTime = 0;
  bool _isAtWork = false;
  Vector3 _stuckAt;  // where it was stuck last,
  double _begunAt = 0;
  bool _backsFirst = false;
  int _tries = 0;  // how often it has been stuck there before,
  Vector3 _way;    // and the direction that leads out
};
