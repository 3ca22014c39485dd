// Frees a stuck car, for bots and for players who don't know what to do: it turns to the nearest free direction, and
// backs off when it cannot turn.
#pragma once

#include <optional>

#include "engine/math/vector.h"
#include "game/vehicles/path_prediction.h"

class StuckRecovery {
 public:
  explicit StuckRecovery(const Car& car) : _car(car) {}

  // Call whenever the driver steers. Returns an empty optional while the car gets on by itself. wantsToDrive: false if
  // it stands still on purpose. side: -1 or 1, the preferred direction to turn.
  std::optional<BotSteering> Steering(bool wantsToDrive, float side);
  bool IsAtWork() const { return _isAtWork; }

 private:
  void Begin(float side);
  Vector3 FreeWay(float side) const;
  BotSteering Escape() const;

  const Car& _car;
  Vector3 _spot = Vector3::Down * 1000;  // where it last made progress, and when
  double _spotTime = 0;
  float _slowest = 0;  // forward speed since then
  bool _isAtWork = false;
  Vector3 _stuckAt;  // where it got stuck last,
  double _begunAt = 0;
  bool _backsFirst = false;
  int _tries = 0;  // how often it got stuck there before,
  Vector3 _way;    // and the direction that leads out
};
