// A vehicle shown in a menu: model, position, rotation and look.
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
  // Normal: own colours. Locked, Advance: dark, with a tint. Prestige, Hidden: a black silhouette.
  enum class CarVisibilityState { Normal, Locked, Prestige, Advance, Hidden };

  const ContextMembers& Members() const override;

  // Name of a vehicle, or of a placeholder template.
  Pushed<std::string> ModelName;
  CarVisibilityState VisibilityState() const { return _visibilityState; }
  void SetVisibilityState(CarVisibilityState state);
  void ResetMaterial() { SetVisibilityState(_visibilityState); }  // removes the material of a skin

  PushedReadBack<Quaternion> Rotation;
  Pushed<Colour> TintColor;
  Pushed<Ref<::Material>> CustomMaterial;  // of a skin; replaces the vehicle's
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
  Pushed<bool> VisiblePadLock;  // for vehicles that the player does not own

  const VehicleDefinition* definition = nullptr;  // null if it is not a vehicle
};

namespace VisibilityStateUtils {
// Look of a vehicle that the player does not own.
SimpleVehicleDisplay::CarVisibilityState GetVisibilityState(const VehicleDefinition& definition);
}  // namespace VisibilityStateUtils

// Turntable animation. Its tweens are named after the vehicle, so all displays of a vehicle stop together.
namespace TweenUtils {
void StartRotateVehicle(SimpleVehicleDisplay* vehicle, const VehicleDefinition* definition);
void StartRotateVehicle(SimpleVehicleDisplay* vehicle, const OwnedVehicle* ownedVehicle);
void StartRotateVehicle(SimpleVehicleDisplay& vehicle, const std::string& id);  // no effect if it rotates already
void StopRotateVehicle(const VehicleDefinition* definition);
}  // namespace TweenUtils
