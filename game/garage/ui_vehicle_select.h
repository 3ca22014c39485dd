// The garage: all vehicles in a row, the chosen one with its gear and its skins.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

class UIMainScrollView;
struct VehicleDefinition;

class UIVehicleSelect : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  UIVehicleSelect(UIMainMenuBinding& binding, UIMainScrollView&) : UIAbstractContext(binding) {}
  void RefreshVehicleList(const std::string& /*selectedVehicle*/) {}
  void UnlockVehicle(const std::string& /*name*/) {}  // shows it as the player's
  void LockVehicle(const std::string& /*name*/) {}
  void SetActiveCar(const std::string& /*name*/) {}  // to the middle; an empty name: "Random"
  void OnSelectionChanged(std::string /*name*/) {}
  const VehicleDefinition* SelectedVehicleDefinition() const { return nullptr; }  // none: "Random"
  Pushed<bool> VisibleAllNavigation, PreviewVisible, VisibleLifeBar, VisibleNavigation;
};
