#include "game/arena/hazards/collapsing_area.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(CollapsingArea)

namespace {
constexpr float SecondsOfShaking = 5;  // before the collapse
}

void CollapsingArea::Describe(Description& d) {
  FIELDS(d, CollapsingArea, _time, _resetTime, _onReset, _onCollapsing, _onCollapsed);
  d.Operation("Collapse", &CollapsingArea::Collapse).Operation("Reset", &CollapsingArea::Reset);
}

void CollapsingArea::OnTriggerBegin(Collider& other) {
  const Ref<Car> car = other.GetObject().FindUp<Car>();
  if (!car) return;
  if (std::find(_vehicleInsideArea.begin(), _vehicleInsideArea.end(), car) == _vehicleInsideArea.end()) {
    _vehicleInsideArea.push_back(car);
    Utils::RunDelayedAction(this, Callback<>(car.Get(), [this, car] { SnapCarPosition(*car); }), 0.5f);
  }
  if (_state == State::Idle) BeginCountdown();
}

void CollapsingArea::OnTriggerEnd(Collider& other) {
  if (Car* car = other.GetObject().FindUp<Car>()) std::erase(_vehicleInsideArea, Ref(car));
}

void CollapsingArea::BeginCountdown() {
  _state = State::Collapsing;
  auto shake = [this] {
    if (auto audio = AudioManager::Instance()) audio->PlaySoundAtTransformAndForget("EnvRoofShake", GetTransform());
  };
  Utils::RunDelayedAction(this, {this, shake}, std::max(0.0f, _time - SecondsOfShaking));
  _onCollapsing();
  Utils::RunDelayedAction(this, {this, &CollapsingArea::Collapse}, _time);
  Utils::RunDelayedAction(this, {this, &CollapsingArea::End}, _time + _resetTime);
}

void CollapsingArea::Collapse() {
  const auto cars = _vehicleInsideArea;
  for (const Ref<Car>& car : cars) {
    if (car) car->Perish(DamageContext::Collision);
  }
  _state = State::Collapsed;
  if (auto audio = AudioManager::Instance()) audio->PlaySoundAtTransformAndForget("EnvRoofCollapse", GetTransform());
  _onCollapsed();
}

void CollapsingArea::Reset() {
  if (_state == State::Idle) _onReset();
}

void CollapsingArea::End() {
  _state = State::Idle;
  _onReset();
  std::erase(_vehicleInsideArea, nullptr);
  if (!_vehicleInsideArea.empty()) BeginCountdown();  // for cars that came after the collapse
}

void CollapsingArea::SnapCarPosition(Car& car) const {
  if (!car.LocalControl()) return;
  car.NetworkView()->Call(&Car::RPCSnapPosition, NetworkTargets::Others, car.GetTransform().Position(),
                          car.GetTransform().Rotation());
}
