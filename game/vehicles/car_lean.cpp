#include "game/vehicles/car_lean.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/transform.h"
#include "game/vehicles/car.h"

namespace {

constexpr float Step = static_cast<float>(Clock::StepLength);

constexpr float LeanPerUnit = 8, PitchPerUnit = 4;  // degrees
constexpr float MaxSpeed = 3;                       // faster cars lean no further
constexpr float SpringTension = 0.11f, SpringDamping = 0.11f;

constexpr float LowestWheel = -0.25f, HighestWheel = 0.125f;  // metres from its place at rest
constexpr float BounceScale = 4, BounceTension = 3.5f;

constexpr float SteeringAngle = 60;    // degrees
constexpr float RollingPerMetre = 30;  // degrees: slower than real, or they would seem to turn backwards

}  // namespace

void CarLean::Remember() {
  auto add = [this](const std::vector<Ref<Transform>>& models, bool isFront) {
    for (auto& model : models) {
      if (!model) continue;
      _wheels.push_back({model, isFront, model->LocalPosition(), model->LocalRotation(), model->Position().y});
    }
  };
  add(_car._frontModelWheels, true);
  add(_car._rearModelWheels, false);
}

void CarLean::OnStep() {
  if (_car._tiltAmount > 0) Lean();
  if (_car._suspensionAmount > 0) Bounce();
}

void CarLean::Spring::Follow(float target) {
  force = Lerp(force, target * 3, Step);
  const float pull = force + angle;
  velocity = velocity * (1 - SpringDamping) - pull * SpringTension;
  angle = pull + velocity;
}

void CarLean::Lean() {
  const Vector3 velocity = _car.GetTransform().InverseTransformDirection(_car.VelocityVector());
  _lateral.Follow(std::clamp(velocity.x, -MaxSpeed, MaxSpeed) + _kickBack.x);
  _forward.Follow(std::clamp(velocity.z, -MaxSpeed, MaxSpeed) - _kickBack.y);
  _kickBack = Lerp(_kickBack, {}, Step * 5);
  const Vector3 lean{-_forward.angle * PitchPerUnit, 0, _lateral.angle * LeanPerUnit};
  _car.CarBody().SetLocalRotation(_car.InitialCarBodyRotation() * Quaternion::FromEuler(lean * _car._tiltAmount));
}

void CarLean::Bounce() {
  for (Wheel& wheel : _wheels) {
    if (!wheel.model) continue;
    float& offset = wheel.isFront ? _frontOffset : _rearOffset;
    const float height = wheel.model->Position().y;
    const float push = (height - std::exchange(wheel.height, height)) * BounceScale * _car._suspensionAmount;
    const float target = _car.WheelsGrounded() ? push : LowestWheel * _car._suspensionAmount;
    offset = std::clamp(::Lerp(offset, target, Step * BounceTension), LowestWheel, HighestWheel);
    wheel.model->SetLocalPosition(wheel.position + Vector3{0, offset, 0});
  }
}

void CarLean::OnFrame() {
  const Quaternion steering = Quaternion::AngleAxis(_car.SteerAmount() * SteeringAngle, Vector3::Up);
  for (const Wheel& wheel : _wheels) {
    if (!wheel.model) continue;
    // Wheels on the right are those on the left, turned round.
    const bool isTurnedRound = Dot(wheel.rotation * Vector3::Right, Vector3::Right) < 0;
    const Quaternion rolling = Quaternion::AngleAxis(isTurnedRound ? -_wheelAngle : _wheelAngle, Vector3::Right);
    wheel.model->SetLocalRotation((wheel.isFront ? steering : Quaternion::Identity) * wheel.rotation * rolling);
  }
  const Vector3 velocity = _car.VelocityVector();
  const float way = std::copysign(Length(velocity), Dot(velocity, _car.GetTransform().Forward()));
  _wheelAngle = Repeat(_wheelAngle + _car.GetApp().clock.Delta() * RollingPerMetre * way, 360);
}
