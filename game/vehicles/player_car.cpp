#include "game/vehicles/player_car.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "game/effects/camera_tracker.h"
#include "game/effects/car_engine.h"
#include "game/match/game_manager.h"
#include "game/profile/mission_runner.h"
#include "game/vehicles/car.h"
#include "game/vehicles/player_missions.h"
#include "game/vehicles/vehicle_settings.h"

PlayerCar::PlayerCar(Car& vehicle)
    : AbstractVehicleController(vehicle), _lastPosition(vehicle.GetTransform().Position()) {
  CameraTracker* tracker = vehicle.GameManager()->Tracker();
  if (!vehicle.LocalControl()) return;
  _missions = std::make_unique<PlayerMissions>(*this);
  if (!tracker) return;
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
  if (_missions && Vehicle().Visible()) _missions->OnFrame(Length(delta));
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
  if (_missions && (left || right)) _missions->OnSteered(left && right && _lastDirection == 0);
  if (CarEngine* engine = Engine()) {
    const float drop = left || right ? car.Settings().TurnPitchDrop() : 0;
    engine->SetTurnPitchModifier(Lerp(engine->TurnPitchModifier(), drop, app.clock.Delta()));
  }
  if (IsSteerable() && (input.WasPressed(Key::Space) || input.WasPressed(Key::LeftShift))) car.PowerUp();
}

// ---- What missions count.

void PlayerCar::GotPowerUp(PowerupType type, int prestigeLevel, bool queued, bool showText) {
  if (_missions && !queued) _missions->OnPickup(type);
  AbstractVehicleController::GotPowerUp(type, prestigeLevel, queued, showText);
}

void PlayerCar::AddPoint(int points, PointType) {
  if (_missions) _missions->Count(MissionStats::Metric::CollectCoins, points);
}

void PlayerCar::AddKillPoint(KillType, PowerupType powerup, int) {
  if (_missions) _missions->OnKill(powerup);
}

void PlayerCar::OnHitProp() {
  if (_missions) _missions->Count(MissionStats::Metric::PropCollision);
}

void PlayerCar::OnDamage(DamageContext context) {
  if (_missions && context == DamageContext::PowerUp) _missions->OnPowerupDamage();
}

void PlayerCar::OnHealthChanged(int, int delta) {
  if (_missions && delta < 0) _missions->OnHealthLost();
}

void PlayerCar::OnCollisionDamageReceived(bool, const Vector3& relativeVelocity) {
  if (_missions) _missions->OnCollisionDamage(relativeVelocity);
}

void PlayerCar::OnHealthPickupGet(int) {
  if (_missions) _missions->Count(MissionStats::Metric::HealthPickUp);
}
