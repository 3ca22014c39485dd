#include "game/vehicles/player_car.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "game/effects/camera_tracker.h"
#include "game/effects/car_engine.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_settings.h"

PlayerCar::PlayerCar(Car& vehicle)
    : AbstractVehicleController(vehicle), _lastPosition(vehicle.GetTransform().Position()) {
  CameraTracker* tracker = vehicle.GameManager()->Tracker();
  if (!vehicle.LocalControl() || !tracker) return;
  tracker->SetTarget(&vehicle.GetTransform());
  tracker->SetLookWeight(1);
  tracker->SetZoomOffset(0);
}

PlayerCar::~PlayerCar() = default;

CarEngine* PlayerCar::Engine() {
  if (!_engine && Vehicle().LocalControl()) _engine = std::make_unique<CarEngine>(*this);
  return _engine.get();
}

void PlayerCar::OnDestroy() {
  AbstractVehicleController::OnDestroy();
  if (_engine) _engine->CleanUp();
  _engine = nullptr;
}

void PlayerCar::OnFrame() {
  AbstractVehicleController::OnFrame();
  const Vector3 delta = std::exchange(_lastPosition, VehicleTransform().Position()) - VehicleTransform().Position();
  if (Engine() && Vehicle().Visible()) Engine()->Update(delta);
  CameraTracker* tracker = Vehicle().GameManager()->Tracker();
  if (Vehicle().LocalControl() && tracker) tracker->SetObjectVelocity(Vehicle().VelocityVector());
}

void PlayerCar::SteerCar() {
  Car& car = Vehicle();
  App& app = car.GetApp();
  const Input& input = app.Part<Input>();
  const float rate = 8 * app.clock.UnscaledDelta();
  const bool left = IsSteerable() && (input.IsHeld(Key::A) || input.IsHeld(Key::Left));
  const bool right = IsSteerable() && (input.IsHeld(Key::D) || input.IsHeld(Key::Right));
  HoldButtons(left && right ? ButtonState::Both
              : left        ? ButtonState::Left
              : right       ? ButtonState::Right
                            : ButtonState::None,
              rate);
  if (CarEngine* engine = Engine()) {
    const float drop = left || right ? car.Settings().TurnPitchDrop() : 0;
    engine->SetTurnPitchModifier(Lerp(engine->TurnPitchModifier(), drop, app.clock.Delta()));
  }
  if (IsSteerable() && (input.WasPressed(Key::Space) || input.WasPressed(Key::LeftShift))) car.PowerUp();
}
