#include "game/vehicles/player_car.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "game/effects/camera_tracker.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

PlayerCar::PlayerCar(Car& vehicle) : AbstractVehicleController(vehicle) {
  CameraTracker* tracker = vehicle.GameManager()->Tracker();
  if (!vehicle.LocalControl() || !tracker) return;
  tracker->SetTarget(&vehicle.GetTransform());
  tracker->SetLookWeight(1);
  tracker->SetZoomOffset(0);
}

void PlayerCar::OnFrame() {
  AbstractVehicleController::OnFrame();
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
  if (IsSteerable() && (input.WasPressed(Key::Space) || input.WasPressed(Key::LeftShift))) car.PowerUp();
}
