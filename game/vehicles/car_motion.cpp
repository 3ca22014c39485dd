#include "game/vehicles/car_motion.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/core/space_utils.h"
#include "game/effects/audio_manager.h"
#include "game/effects/terrain_layer.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_settings.h"
#include "game/vehicles/vehicle_shared_settings.h"

namespace {

constexpr float Step = static_cast<float>(Clock::StepLength);
constexpr float SpringReach = 0.6f;     // metres below a standing car
constexpr float SteepestGround = 0.6f;  // y of its normal
constexpr float SpringGrip = 0.25f;     // fraction of the upward speed that each step removes
// Per step: torque in radians per second for a body that lies on its side, damping as a fraction of the toppling spin.
constexpr float UprightTorque = 0.5f, UprightDamping = 0.15f;
constexpr float AirTorque = 0.1f, AirDamping = 0.05f;

}  // namespace

// Values that the forces of one step share.
struct CarMotion::Moment {
  explicit Moment(const Car& car)
      : body(car.RigidBody()), base(car.Settings()), settings(car.SettingsModifier()), velocity(body.Velocity()) {
    const Quaternion rotation = car.GetTransform().Rotation();
    right = rotation * Vector3::Right;
    up = rotation * Vector3::Up;
    forward = rotation * Vector3::Forward;
  }

  RigidBody& body;
  const VehicleSettings& base;
  const VehicleSettingsModifier& settings;
  const Vector3 velocity;  // before these forces
  Vector3 right, up, forward;
};

void CarMotion::FindWheels() {
  _ground = _car.GetApp().Part<Physics>().GetLayers().Mask({"Default", "Hoverable"});
  _minLevel = std::cos(VehicleSharedSettings::Instance()->maxClimbAngle * DegreesToRadians);
  AddWheels(_car._frontWheels, true);
  AddWheels(_car._rearWheels, false);
}

void CarMotion::AddWheels(const std::vector<Ref<Transform>>& wheels, bool areFront) {
  for (auto& place : wheels) {
    SphereCollider* collider = place->Object().Find<SphereCollider>();
    _wheels.push_back({.collider = collider,
                       .isFront = areFront,
                       .centre = _car.GetTransform().InverseTransformPoint(place->Position()),
                       .radius = collider->Radius() * place->LocalScale().y});
  }
}

void CarMotion::Reset() {
  steerAmount = reverse = 0;
  currentMaxVelocity = 0;
  killForwardForce = killLateralForce = false;
  _nextWheel = 0;
}

float CarMotion::MaxVelocity() const {
  return std::max(0.0f, _car.SettingsModifier().MaxVelocity() * _maxVelocityMultipler);
}

void CarMotion::SetMaxVelocityMultipler(float multiplier) {
  _car.SetPhysicsSimulate(multiplier > 0);
  _maxVelocityMultipler = multiplier;
  currentMaxVelocity = MaxVelocity();
}

// ---- Ground.

void CarMotion::UpdateGroundedWheels() {
  if (_wheels.empty()) return;
  Wheel& wheel = _wheels[_nextWheel];
  _nextWheel = (_nextWheel + 1) % _wheels.size();
  const Transform& place = _car.GetTransform();
  const float reach = wheel.radius * _car.SettingsModifier().WheelRadiusMultipler();
  RayHit hit;
  wheel.isDown =
      _car.GetApp().Part<Physics>().Raycast({place.TransformPoint(wheel.centre), -place.Up(), reach, _ground}, hit);
  if (wheel.isDown) wheel.ground = hit.normal;
  wheelsGrounded = std::any_of(_wheels.begin(), _wheels.end(), [](const Wheel& one) { return one.isDown; });
}

bool CarMotion::FrontWheelsDown() const {
  return std::any_of(_wheels.begin(), _wheels.end(), [](const Wheel& one) { return one.isFront && one.isDown; });
}

// ---- Driving.

void CarMotion::Accelerate() {
  const Moment now(_car);
  const float forwardSpeed = Dot(now.velocity, now.forward);
  const float force = DriveForce(now, forwardSpeed);
  const bool isTooSteep = 1 - std::fabs(now.forward.y) < _minLevel;
  if (!killForwardForce && !isTooSteep) Drive(now, now.forward * (force * Step));
  Steer(now, force, forwardSpeed);
  if (wheelsGrounded) Grip(now);
  KeepUpright(now);
  _leap.OnStep(IsHung());
}

// Blends from full drive to full reverse, by how long the driver has braked.
float CarMotion::DriveForce(const Moment& now, float forwardSpeed) {
  const float fastest = MaxVelocity();
  const float part = fastest > 0 ? forwardSpeed / fastest : 0;
  const Curve& brakeCurve = now.settings.BreakCurve();
  const float brake = brakeCurve.Evaluate(reverse);
  reverse = std::min(reverse, brakeCurve.LastTime());
  const float drive = now.settings.AccelerationCurve().Evaluate(part);
  if (brake <= 0) return now.base.forceMultipler * drive;
  return now.base.forceMultipler * Lerp(drive, -now.settings.ReverseAccelerationCurve().Evaluate(-part), brake);
}

// Wheels push where they touch the ground. Their forces are applied as one, at the weighted mean of these points.
void CarMotion::Drive(const Moment& now, const Vector3& push) {
  float sum = 0, depth = 0;
  Vector3 centre;
  for (const Wheel& wheel : _wheels) {
    if (!wheel.isDown) continue;
    const float share = wheel.isFront ? now.base.powerRatio : 1;
    centre += wheel.centre * share;
    depth += wheel.radius * 1.1f * share;
    sum += share;
  }
  if (sum == 0) return;
  const Vector3 touch = _car.GetTransform().TransformPoint(centre / sum) + Vector3::Down * (depth / sum);
  now.body.Accelerate(push * sum, touch);
}

void CarMotion::Steer(const Moment& now, float force, float forwardSpeed) {
  // Steering fades while the car rolls backwards without drive.
  steerAmount *= Clamp01(force >= 1.2f ? force : 1.2f + 0.2f * forwardSpeed);
  if (killForwardForce || _car.Frozen() || !FrontWheelsDown()) return;
  const float handbrake = reverse > 0.4f ? now.settings.HandbrakeTurnMultiplier() : 1;
  now.body.AddSpin({0, steerAmount * now.settings.MaxSteeringTorque() * handbrake, 0});
}

// Copies get no steering input, so their wheels are steered by how the car turns.
void CarMotion::TurnWheelsAlong() {
  const VehicleSettingsModifier& settings = _car.SettingsModifier();
  const float spin = Dot(_car.RigidBody().Spin(), _car.GetTransform().Up());
  const float steering = wheelsGrounded ? spin * settings.TurningCircle() / settings.MaxSteeringTorque() : 0;
  steerAmount = Lerp(steerAmount, std::clamp(steering, -1.0f, 1.0f), 0.2f);
}

void CarMotion::Grip(const Moment& now) {
  if (!killLateralForce) {
    const Vector3 sideways = VectorExtensions::GetXZ(ProjectOn(now.velocity, now.right));
    now.body.AddVelocity(ClampLength(-sideways * now.settings.WheelGrip(), now.settings.SlipLimit()));
  }
  if (!killForwardForce) {
    now.body.AddSpin(-now.body.Spin() * now.settings.TurningCircle());
    now.body.SetVelocity(ClampLength(now.velocity, currentMaxVelocity));
  }
  const float pressure = now.base.downForceMultiplier * Length(now.velocity);
  now.body.Accelerate(-now.up * (pressure * Step));
}

// ---- Staying on the wheels.

// Normal of the ground within reach of the springs, if any. It comes from the wheels on the ground, unless the last ray
// found none: a car that takes off must not be held back.
std::optional<Vector3> CarMotion::GroundBelow() const {
  const bool isDown = !_wheels.empty() && _wheels[(_nextWheel + _wheels.size() - 1) % _wheels.size()].isDown;
  if (isDown) {
    Vector3 sum;
    for (const Wheel& wheel : _wheels) {
      if (wheel.isDown) sum += wheel.ground;
    }
    return Normalised(sum);
  }
  const Box& box = _car.AABB();
  const Vector3 middle = _car.GetTransform().TransformPoint(box.centre);
  RayHit ground;
  const Ray down{middle, Vector3::Down, box.extents.y + SpringReach, _ground};
  if (!_car.GetApp().Part<Physics>().Raycast(down, ground)) return std::nullopt;
  return ground.normal;
}

// Stands in for suspension: bumps neither throw the car up nor tip it over, and it lands on its wheels.
void CarMotion::KeepUpright(const Moment& now) {
  RigidBody& body = now.body;
  const std::optional<Vector3> ground = GroundBelow();
  const Vector3 up = ground && ground->y > SteepestGround ? *ground : Vector3::Up;
  const Vector3 spin = body.Spin();
  const Vector3 toppling = spin - ProjectOn(spin, now.up);
  if (ground) {
    const float rising = Dot(body.Velocity(), up);
    if (rising > 0 && !killLateralForce) body.AddVelocity(up * (-rising * SpringGrip));
    body.AddSpin(Cross(now.up, up) * UprightTorque - toppling * UprightDamping);
  } else {
    body.AddSpin(Cross(now.up, up) * AirTorque - toppling * AirDamping);
  }
}

// Whether the wheels cannot free the car: it lies on a railing, leans against a post, or is wedged in and cannot turn.
bool CarMotion::IsHung() const {
  if (_car.Velocity() >= 0.5f) return false;
  const auto down = std::count_if(_wheels.begin(), _wheels.end(), [](const Wheel& one) { return one.isDown; });
  const bool isLeaning = _car.GetTransform().Up().y < 0.8f;
  const bool isWedged = std::fabs(steerAmount) > 0.2f && Length(_car.RigidBody().Spin()) < 0.1f;
  return down < 2 || isLeaning || isWedged;
}

// ---- Skidding.

void CarMotion::ReportSkidding() {
  auto audio = AudioManager::Instance();
  if (!audio) return;
  for (const Wheel& wheel : _wheels) {
    if (wheel.isFront) continue;
    const Vector3 sideways = ProjectOn(_car.VelocityVector(), wheel.collider->GetTransform().Right());
    audio->UpdateSkidSurface(wheel.isDown, wheel.isDown ? VectorExtensions::GetXZ(sideways) : Vector3::Zero,
                             _car.GetTransform(), TerrainLayer::GetWeights(_car.GetTransform().Position()));
  }
}
