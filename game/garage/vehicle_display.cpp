#include "game/garage/vehicle_display.h"

#include "engine/object/app.h"
#include "engine/time/tween.h"
#include "game/library/vehicle_library.h"
#include "game/profile/saved_records.h"
#include "game/ui_framework/context_members.h"

BINDABLE(SimpleVehicleDisplay, UIContext, ModelName, Rotation, Material, TintColor, CustomMaterial, VisibleHeadLight,
         Visible)
BINDABLE(VehicleDisplay, SimpleVehicleDisplay, Color, Skin, VisibleShadow, VisiblePadLock)

using State = SimpleVehicleDisplay::CarVisibilityState;

void SimpleVehicleDisplay::SetVisibilityState(CarVisibilityState state) {
  _visibilityState = state;
  auto show = [this](int material, const Colour& tint, bool lights) {
    Material = material;
    TintColor = tint;
    VisibleHeadLight = lights;
  };
  constexpr Colour Black{0, 0, 0, 1}, HalfGrey{0.25f, 0.25f, 0.25f, 0.5f};
  switch (state) {
    case State::Normal:
      return show(0, Colour::White, true);
    case State::Locked:
      return show(1, HalfGrey, false);
    case State::Advance:
      return show(1, Colour::White, false);
    case State::Prestige:
    case State::Hidden:
      return show(2, Black, false);
  }
}

State VisibilityStateUtils::GetVisibilityState(const VehicleDefinition& definition) {
  if (definition.isPrestigeReward) return State::Prestige;
  if (definition.isAdvancedVehiclePurchase) return State::Advance;
  return definition.isHiddenVehicle ? State::Hidden : State::Locked;
}

// ---- The turntable

void TweenUtils::StartRotateVehicle(SimpleVehicleDisplay* vehicle, const VehicleDefinition* definition) {
  if (vehicle && definition) return StartRotateVehicle(*vehicle, definition->name);
  App::Current().log.Warning("Cannot rotate vehicle without display or definition");
}

void TweenUtils::StartRotateVehicle(SimpleVehicleDisplay* vehicle, const OwnedVehicle* ownedVehicle) {
  if (vehicle && ownedVehicle) return StartRotateVehicle(*vehicle, ownedVehicle->name);
  App::Current().log.Warning("Cannot rotate vehicle without display or owned vehicle");
}

void TweenUtils::StartRotateVehicle(SimpleVehicleDisplay& vehicle, const std::string& id) {
  Tweens& tweens = App::Current().Part<Tweens>();
  if (tweens.IsRunning(&vehicle) || App::Current().Settings().unattended) return;
  SimpleVehicleDisplay* display = &vehicle;
  auto now = [display] { return display->Rotation.Get(); };
  auto turn = [display](const Quaternion& rotation) { display->Rotation = rotation; };
  tweens.Spin(display, now, turn, {0, 360, 0}, 3).Ease(Ease::Linear).Loop(Tween::Endless, Loops::Incremental).Id(id);
}

void TweenUtils::StopRotateVehicle(const VehicleDefinition* definition) {
  if (definition) return App::Current().Part<Tweens>().Kill(definition->name);
  App::Current().log.Warning("Cannot stop rotating without definition");
}
