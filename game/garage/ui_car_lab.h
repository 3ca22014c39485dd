// The car lab: a page that is closed so far.
#pragma once

#include <string>

#include "game/garage/vehicle_display_collection.h"
#include "game/menu/ui_abstract_context.h"

class UICarLab : public UIAbstractContext {
 public:
  static constexpr int REQUIRED_PRESTIGE_LEVEL = 10;

  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void Initialise();
  void Refresh() {}  // called for new vehicles, which this page does not show yet
  void OnComeBackLaterPressed();

  ContextSetter<std::string> TextComeBackLater;
  ContextSetter<bool> VisibleComeBackLater, VisibleCurtains;
  Pushed<bool> VisibleMainView;

 private:
  VehicleDisplay& Vehicle1() const { return *_vehicles.GetVehicle(0); }
  VehicleDisplay& Vehicle2() const { return *_vehicles.GetVehicle(1); }
  VehicleDisplay& Vehicle3() const { return *_vehicles.GetVehicle(2); }
  VehicleDisplay& Vehicle4() const { return *_vehicles.GetVehicle(3); }
  VehicleLevelInfo& Info1() const { return *_vehicles.GetUIElement(0); }
  VehicleLevelInfo& Info2() const { return *_vehicles.GetUIElement(1); }
  VehicleLevelInfo& Info3() const { return *_vehicles.GetUIElement(2); }
  VehicleLevelInfo& Info4() const { return *_vehicles.GetUIElement(3); }

  VehicleDisplayCollection _vehicles{4};
};
