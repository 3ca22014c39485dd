#include "game/garage/ui_vehicle.h"

#include "engine/object/scene_object.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIVehicle, UIContext, Locked, Sprite, TextLevel, Selected, VehicleGO, ImageScale, LayoutMinSize)

UIVehicle& UIVehicle::AddTo(ContextList<UIVehicle>& list, const VehicleDefinition* definition) {
  UIVehicle& vehicle = list.Add(std::make_shared<UIVehicle>(definition));
  vehicle.Locked = false;
  vehicle.Selected = false;
  return vehicle;
}
