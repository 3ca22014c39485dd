#include "game/vehicles/car_leap.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

namespace {

constexpr float Step = static_cast<float>(Clock::StepLength);
constexpr float StuckRadius = 4;                          // metres
constexpr float Patience = 3.5f, DuelPatience = 6;        // seconds
constexpr float HungFactor = 2.5f;                        // time counts this much faster for hung cars
constexpr double TimeToForget = 15;                       // seconds
constexpr float MinLeap = 4, Farther = 3, Farthest = 25;  // metres
constexpr float TimeInAir = 1.1f;                         // seconds

// How far a car can drive straight on from there, up to a limit.
float FreeWay(const Navigation& navigation, Vector3 place, const Vector3& way) {
  constexpr float Limit = 9, Pace = 0.75f, Margin = 0.3f;
  float distance = 0;
  while (distance < Limit && navigation.IsGround(place += way * Pace, Margin)) distance += Pace;
  return distance;
}

Vector3 Direction(float angle) { return Quaternion::AngleAxis(angle, Vector3::Up) * Vector3::Forward; }

}  // namespace

void CarLeap::OnStep(bool isHung) {
  const Vector3 place = _car.GetTransform().Position();
  if (Distance(place, _spot) > StuckRadius) {
    _spot = place;
    _stuckTime = 0;
  }
  if (IsWaiting()) return;
  _stuckTime += Step * (isHung ? HungFactor : 1);
  if (_stuckTime < Patience) return;
  constexpr float Touch = 2.4f;  // metres
  const bool isInDuel = _car.GameManager()->CheckSphereCars(&_car, place, Touch);
  if (isInDuel && _stuckTime < DuelPatience) return;
  _stuckTime = 0;
  Leap();
}

// Whether something holds the car on purpose, or it is on a moving lift.
bool CarLeap::IsWaiting() const {
  constexpr float SpeedOfLift = 0.3f;
  return !_car.PhysicsSimulate() || _car.Frozen() || _car.KillForwardForce() || _car.Implementation().HoldsBack() ||
         std::fabs(_car.VelocityVector().y) > SpeedOfLift;
}

void CarLeap::Leap() {
  Transform& own = _car.GetTransform();
  const double now = _car.GetApp().clock.Now();
  _leaps = now - std::exchange(_leaptAt, now) < TimeToForget ? _leaps + 1 : 0;
  std::optional<Landing> landing;
  for (float distance = MinLeap + Farther * static_cast<float>(_leaps); !landing && distance < Farthest;) {
    landing = FindLanding(distance);
    distance += Farther;
  }
  const bool isHeld = Distance(own.Position(), std::exchange(_leaptFrom, own.Position())) < 2;
  RigidBody& body = _car.RigidBody();
  if (!landing) return body.AddVelocity((Vector3::Up + own.Right()) * 5);
  if (isHeld || !IsAirFree(landing->place)) {
    own.SetPose(landing->place + Vector3::Up, Quaternion::LookRotation(landing->way));
    return body.SetVelocity({});
  }
  const Vector3 gravity = _car.GetApp().Part<Physics>().Gravity();
  const Vector3 local = own.InverseTransformDirection(landing->way);
  _car.SetUnresponsive(TimeInAir, true, true, false);
  body.SetVelocity((landing->place - own.Position()) / TimeInAir - gravity * (TimeInAir / 2));
  body.SetSpin({0, std::atan2(local.x, local.z) / TimeInAir, 0});
}

// Returns the place with the most room to drive on.
std::optional<CarLeap::Landing> CarLeap::FindLanding(float distance) const {
  constexpr float Turn = 30, Reach = 1.5f, MinRoom = 20;
  const Vector3 place = _car.GetTransform().Position();
  const Navigation& navigation = _car.GetApp().Part<Navigation>();
  std::optional<Landing> best;
  float most = MinRoom;
  for (float angle = 0; angle < 360; angle += Turn) {
    const auto ground = navigation.Nearest(place + Direction(angle) * distance, Reach);
    if (!ground || Distance(*ground, place) < distance - 0.5f) continue;
    float room = 0, longest = 0;
    Vector3 way;
    for (float aside = 0; aside < 360; aside += Turn) {
      const float free = FreeWay(navigation, *ground, Direction(aside));
      room += free;
      // Prefers the direction of the leap.
      const float worth = free + std::cos((aside - angle) * DegreesToRadians);
      if (worth <= longest) continue;
      longest = worth;
      way = Direction(aside);
    }
    if (room <= most) continue;
    most = room;
    best = Landing{*ground, way};
  }
  return best;
}

bool CarLeap::IsAirFree(const Vector3& landing) const {
  constexpr float Height = 1.5f;
  const Vector3 from = _car.GetTransform().Position();
  const Vector3 top = (from + landing) / 2 + Vector3::Up * (Height + 0.5f);
  const auto isFree = [this](const Vector3& begin, const Vector3& end) {
    RayHit hit;
    return !_car.GetApp().Part<Physics>().Raycast(
        {begin, Normalised(end - begin), Distance(begin, end), PhysicsUtility::GroundMask()}, hit);
  };
  return isFree(from + Vector3::Up, top) && isFree(top, landing + Vector3::Up);
}
