#include "game/vehicles/player_car_3d_touch.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "game/core/scene_components.h"
#include "game/vehicles/car.h"
#include "game/vehicles/force_touch_settings.h"
#include "game/vehicles/player_missions.h"
#include "game/vehicles/vehicle_settings.h"
#include "game/vehicles/vehicle_shared_settings.h"

float PlayerCar3DTouch::Pressure() const {
  const Input& input = Vehicle().GetApp().Part<Input>();
  return input.ReportsPressure() && !input.Touches().empty() ? input.Touches().back().pressure : 0;
}

void PlayerCar3DTouch::SteerBy(ButtonState held, float rate) {
  const bool isTurning = held == ButtonState::Left || held == ButtonState::Right;
  const float pressure = isTurning ? Pressure() : 0;
  const bool isHard = pressure > VehicleSharedSettings::Instance()->touchPressureLimit;
  if (isTurning) RenderTouchRing(pressure);
  if (std::exchange(_touchPressureExceedsLimit, isHard) != isHard) {
    isHard ? VibrateUtils::ImpactLight() : VibrateUtils::SelectionChange();
  }
  if (!isHard) return PlayerCar::SteerBy(held, rate);

  Car& car = Vehicle();
  const VehicleSettingsModifier& settings = car.SettingsModifier();
  const float sharpRate = rate * settings.sharpTurnSpeed;
  car.SetSteerAmount(Lerp(car.SteerAmount(), held == ButtonState::Left ? -1.0f : 1.0f, sharpRate));
  car.SetReverse(Lerp(car.Reverse(), settings.sharpTurnReverseAmount, sharpRate));
  if (Missions()) Missions()->OnHandBrake();
}

void PlayerCar3DTouch::RenderTouchRing(float pressure) {
  auto settings = VehicleSharedSettings::Instance();
  const Input& input = Vehicle().GetApp().Part<Input>();
  _touchPositon = input.Touches().size() == 1 ? input.Touches()[0].position : input.MousePosition();
  _touchScale = Clamp01(pressure / settings->touchPressureLimit);
  _renderTouchIndicator = pressure > settings->touchPressureStart && pressure < settings->touchPressureLimit;
}

void PlayerCar3DTouch::OnAfterFrame() {
  constexpr float Depth = 3;  // metres from the camera
  Graphics& graphics = Vehicle().GetApp().Part<Graphics>();
  const Camera* camera = graphics.MainCamera();
  auto settings = ForceTouchSettings::Instance();
  if (!std::exchange(_renderTouchIndicator, false) || !camera || !settings->TouchRingMesh()) return;
  const Vector3 place = camera->ScreenToWorld({_touchPositon.x, _touchPositon.y, Depth});
  const Quaternion rotation = Quaternion::LookRotation(camera->GetTransform().Forward()) *
                              Quaternion::FromEuler(settings->TouchIndicatorRotation());
  const float side = camera->WorldToViewport(place).x > 0.5f ? 1.0f : -1.0f;
  ShaderParameters values;
  values.Set(ValueIdOf("_MainTex_ST"), Vector4{1, 1, 0, _touchScale});
  graphics.DrawMesh(*settings->TouchRingMesh(), 0, settings->TouchRingMaterial().Get(),
                    Matrix4::TRS(place, rotation, Vector3{1, side, 1} * settings->TouchIndicatorScale()), 1, values);
}
