// Fires power-ups as a good player does: shots at where the target will be, rockets only if they end on the ground, oil
// where it does harm.
#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/powerups/teleport.h"
#include "game/vehicles/ai/powerup_considerations.h"

namespace {

// A projectile that starts with the car's velocity.
struct Flight {
  float delay, speed, range, width;  // seconds until it starts; metres per second; metres
};
constexpr Flight Bullet{.delay = 0.5f, .speed = 34, .range = 26, .width = 1.5f};
constexpr Flight Fan{.delay = 0.5f, .speed = 34, .range = 16, .width = 3};
constexpr Flight Rockets{.delay = 0.8f, .speed = 25, .range = 22, .width = 2.2f};

// Where the car will point after so many seconds at its present spin.
Vector3 DirectionIn(float seconds, const Car& car) {
  const float turn = car.RigidBody().Spin().y * RadiansToDegrees * seconds;
  return Quaternion::AngleAxis(turn, Vector3::Up) * car.GetTransform().Forward();
}

// Whether the projectile meets the target if both cars keep their velocities. angle: at which it leaves the car.
bool Meets(const Car& owner, const Car& target, float angle, const Flight& flight) {
  const Vector3 way = target.GetTransform().Position() - owner.GetTransform().Position();
  const float time = flight.delay + Length(way) / flight.speed;
  const Vector3 there = way + (target.VelocityVector() - owner.VelocityVector()) * time;
  const Vector3 direction = Quaternion::AngleAxis(angle, Vector3::Up) * DirectionIn(0.5f, owner);
  const float ahead = Dot(there, direction);
  return ahead > 2 && ahead < flight.range && Length(there - direction * ahead) < flight.width;
}

// Whether a car that goes straight on leaves the ground, over an edge or on a steeper slope.
bool LeavesGround(const Car& car, const Vector3& direction, float from, float to, float steepest = 1) {
  constexpr float Step = 3, Climb = 1.5f;
  const Vector3 position = car.GetTransform().Position();
  float height = position.y;
  for (float way = from; way <= to; way += Step) {
    Vector3 ground;
    const Vector3 place = position + VectorExtensions::GetXZ(direction) * way;
    if (!PhysicsUtility::GetGroundPosition({place.x, height + Climb, place.z}, {}, ground)) return true;
    if (ground.y < height - Climb || ground.y > position.y + steepest * way) return true;
    height = ground.y;
  }
  return false;
}

// Rockets cannot be steered.
bool IsSafeToLaunch(const Car& owner) {
  constexpr float Way = 30, Steepest = 0.1f;
  return std::fabs(owner.RigidBody().Spin().y) < 1.5f &&
         !LeavesGround(owner, DirectionIn(0.4f, owner), 3, Way, Steepest);
}

bool LandsOn(const Car& owner, const Teleport& teleport, const Car& target) {
  constexpr float Near = 5, TriggerDelay = 0.3f;
  const Transform& place = owner.GetTransform();
  const Vector3 there = place.Position() + owner.VelocityVector() * (TriggerDelay + teleport.TimeToLeave()) +
                        place.Forward() * teleport.RoughDistance();
  const float time = TriggerDelay + teleport.TimeToArrive();
  return Distance(there, target.GetTransform().Position() + target.VelocityVector() * time) < Near;
}

}  // namespace

class SkilledUseConsideration final : public UsePowerupConsideration {
  bool IsWorthwhile(const Car& owner, const BasePowerup& powerup, const Car& target) const override {
    switch (powerup.PowerupType()) {
      case PowerupType::Turret:
        return Meets(owner, target, 0, Bullet);
      case PowerupType::TurretSuper:
        return Meets(owner, target, 0, Fan);
      case PowerupType::TurretRight:
      case PowerupType::TurretRightDouble:
        return Meets(owner, target, 90, Bullet);
      case PowerupType::TurretRear:
        return Meets(owner, target, 180, Bullet);
      case PowerupType::TurretLeft:
      case PowerupType::TurretLeftDouble:
        return Meets(owner, target, -90, Bullet);
      case PowerupType::Boost:  // at a target, or away from danger
        return (Meets(owner, target, 0, Rockets) || (IsTired() && IsThreatened(owner, target))) &&
               IsSafeToLaunch(owner);
      case PowerupType::Oil:  // in front of a pursuer, or where cars slide over the edge
        return IsChased(owner, target) || LeavesGround(owner, owner.GetTransform().Forward(), 5, 11);
      case PowerupType::Shield:
        return IsThreatened(owner, target);
      case PowerupType::Teleport:
        return LandsOn(owner, dynamic_cast<const Teleport&>(powerup), target);
      default:
        return UsePowerupConsideration::IsWorthwhile(owner, powerup, target);
    }
  }

  static bool IsComing(const Car& owner, const Car& target, float distance) {
    constexpr float Slow = 5;
    return target.Velocity() > Slow && CheckDistance(owner, target, distance) &&
           CheckTargetRunToOwner(owner, target, 22);
  }
  static bool IsChased(const Car& owner, const Car& target) {
    return IsComing(owner, target, 12) &&
           AngleToVehicleCertainDirection(owner, target, -owner.GetTransform().Forward()) < 50;
  }
  bool IsThreatened(const Car& owner, const Car& target) const {
    const BasePowerup* weapon = target.CurrentPowerup();
    return (weapon && WouldHit(target, *weapon, owner)) || IsComing(owner, target, 9);
  }
};
REGISTER_TYPE(SkilledUseConsideration)
