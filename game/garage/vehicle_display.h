// A vehicle shown in a menu: its model, how it stands and turns, and its look.
#pragma once

#include <string>

#include "engine/math/colour.h"
#include "engine/math/quaternion.h"
#include "engine/object/enum.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

struct OwnedVehicle;
struct VehicleDefinition;

class SimpleVehicleDisplay : public UIContext {
 public:
  // Its own colours; dark, but to be known by its shape and a tint; or quite dark.
  enum class CarVisibilityState { Normal, Locked, Prestige, Advance, Hidden };

  const ContextMembers& Members() const override;

  // The name of a vehicle, or of a template that stands in for one.
  Pushed<std::string> ModelName;
  CarVisibilityState VisibilityState() const { return _visibilityState; }
  void SetVisibilityState(CarVisibilityState state);
  void ResetMaterial() { SetVisibilityState(_visibilityState); }  // in place of a skin's own

  PushedReadBack<Quaternion> Rotation;
  Pushed<Colour> TintColor;
  Pushed<Ref<::Material>> CustomMaterial;  // of a skin, in place of the vehicle's
  Pushed<bool> VisibleHeadLight, Visible;

 private:
  Pushed<int> Material;  // 0: its own, 1: locked, 2: dark
  CarVisibilityState _visibilityState = CarVisibilityState::Normal;
};

class VehicleDisplay : public SimpleVehicleDisplay {
 public:
  const ContextMembers& Members() const override;

  Pushed<Colour> Color;
  Pushed<Ref<Texture>> Skin;
  Pushed<bool> VisibleShadow;
  Pushed<bool> VisiblePadLock;  // over what the player does not own

  const VehicleDefinition* definition = nullptr;  // none: it is no vehicle
};

namespace VisibilityStateUtils {
// How a vehicle looks to a player who does not own it.
SimpleVehicleDisplay::CarVisibilityState GetVisibilityState(const VehicleDefinition& definition);
}  // namespace VisibilityStateUtils

// The turntable. All displays of one vehicle turn under its name, and stop together.
namespace TweenUtils {
void StartRotateVehicle(SimpleVehicleDisplay* vehicle, const VehicleDefinition* definition);
void StartRotateVehicle(SimpleVehicleDisplay* vehicle, const OwnedVehicle* ownedVehicle);
void StartRotateVehicle(SimpleVehicleDisplay& vehicle, const std::string& id);  // one that turns goes on as it was
void StopRotateVehicle(const VehicleDefinition* definition);
}  // namespace TweenUtils
