#include "game/vehicles/stuck_recovery.h"

#include <algorithm>
#include <cmath>

#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/vehicles/car.h"

namespace {

constexpr float Progress = 1, Gain = 2;  // metres, metres per second: a car that makes neither in that time is stuck
constexpr double TimeUntilStuck = 0.5;
constexpr float StuckRadius = 3;                      // metres
constexpr double MaxTime = 3, TimeToLeave = 5;        // seconds
constexpr double TimeToTurn = 0.5;                    // seconds; then it backs off for as long, and so on
constexpr float FastestBack = 3, SlowestTurn = 1.5f;  // metres per second

}  // namespace

std::optional<BotSteering> StuckRecovery::Steering(bool wantsToDrive, float side) {
  const double now = _car.GetApp().clock.Now();
  const Vector3 position = _car.GetTransform().Position();
  const bool isDriving = wantsToDrive && _car.PhysicsSimulate() && !_car.KillForwardForce();
  const float speed = Dot(_car.VelocityVector(), _car.GetTransform().Forward());
  _slowest = std::min(_slowest, speed);
  // A car that was pushed back gains speed before it gets anywhere.
  if (!isDriving || Distance(position, _spot) > Progress || speed - _slowest > Gain) {
    _spot = position;
    _slowest = speed;
    _spotTime = now;
  }
  const bool isOut = Distance(position, _stuckAt) > StuckRadius && Dot(_car.GetTransform().Forward(), _way) > 0.9f;
  if (!isDriving || isOut || now - _begunAt > MaxTime) _isAtWork = false;
  if (!_isAtWork && now - _spotTime > TimeUntilStuck) Begin(side);
  if (!_isAtWork) return {};
  return Escape();
}

void StuckRecovery::Begin(float side) {
  const double now = _car.GetApp().clock.Now();
  const Vector3 position = _car.GetTransform().Position();
  const bool isAgain = Distance(position, _stuckAt) < StuckRadius && now - _begunAt < MaxTime + TimeToLeave;
  _tries = isAgain ? _tries + 1 : 0;
  _stuckAt = position;
  _begunAt = now;
  _isAtWork = true;
  const bool isWedged = std::fabs(_car.SteerAmount()) > 0.5f && std::fabs(_car.RigidBody().Spin().y) < 0.2f;
  _backsFirst = isWedged != (_tries % 2 == 1);
  _way = FreeWay(_tries % 2 == 0 ? side : -side);
}

Vector3 StuckRecovery::FreeWay(float side) const {
  constexpr float Step = 2, Margin = 0.7f;  // metres
  constexpr int Steps = 4;
  const Transform& place = _car.GetTransform();
  const Navigation& navigation = _car.GetApp().Part<Navigation>();
  const Vector3 forward = Normalised(VectorExtensions::GetXZ(place.Forward()));
  auto freeSteps = [&](const Vector3& way) {
    int steps = 0;
    for (int i = 1; i <= Steps; ++i) {
      Vector3 spot = place.Position() + way * (Step * i);
      steps += navigation.IsGround(spot, Margin);
    }
    return steps;
  };
  Vector3 best = place.Right() * side;
  int most = 0;
  for (float angle = 45; angle < 180; angle += 30) {
    for (const float turn : {angle * side, -angle * side}) {
      const Vector3 way = Quaternion::AngleAxis(turn, Vector3::Up) * forward;
      const int steps = freeSteps(way);
      if (steps <= most) continue;
      most = steps;
      best = way;
    }
  }
  return best;
}

BotSteering StuckRecovery::Escape() const {
  const Transform& place = _car.GetTransform();
  const Vector3 way = place.InverseTransformDirection(_way);
  const float direction = way.z > 0.9f ? 0 : way.x < 0 ? -1.0f : 1.0f;
  const int phase = static_cast<int>((_car.GetApp().clock.Now() - _begunAt) / TimeToTurn);
  const float speed = Dot(_car.VelocityVector(), place.Forward());
  const bool wantsBack = (phase % 2 == 0) == _backsFirst && speed < SlowestTurn && speed > -FastestBack;
  const bool isDesperate = _tries > 5;  // then it may even back into the water
  const PathPrediction prediction(_car);
  const BotSteering wish{direction, wantsBack && (isDesperate || prediction.IsGroundBehind())};
  return prediction.Choose(wish, way.x < 0 ? -1.0f : 1.0f);
}
