// Offers two upcoming vehicles: for gems, or as the reward for a private match.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"
#include "game/menu/ui_delayed_close_button.h"

struct VehicleDefinition;

// One of the two vehicles.
class UIPurchaseVehicle : public UIContext {
 public:
  const ContextMembers& Members() const override;
  void SetVehicle(const VehicleDefinition* vehicle);  // null hides the card
  const VehicleDefinition* Vehicle() const { return _vehicle; }
  Event<const VehicleDefinition*> OnPurchase, OnAward;
  void Purchase() { OnPurchase(_vehicle); }
  void Award() { OnAward(_vehicle); }

  Pushed<bool> Visible;
  Pushed<std::string> VehicleModel, VehicleName, VehicleExtraInfo, VehicleRarity;
  Pushed<int> GemPrice;
  Pushed<bool> VisibleAward;  // it is the reward for a private match
  Pushed<bool> VisibleClaim;  // the player has earned it

 private:
  const VehicleDefinition* _vehicle = nullptr;
};

class UIUpcomingCarPurchase : public UIAbstractContext {
 public:
  explicit UIUpcomingCarPurchase(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;
  UIPurchaseVehicle Vehicle1, Vehicle2;
  UIDelayedCloseButton CloseButton{ParentBinding(), *this, UIDelayedCloseButton::DEFAULT_DELAY_TIME};

 protected:
  void OnVisibilityChanged(bool visible) override;

 private:
  const VehicleDefinition* Missing(const std::string& name) const;  // null if the player has it
  void OnPurchase(const VehicleDefinition* vehicle);
  void OnAwardVehicle(const VehicleDefinition* vehicle);
  void OnPurchaseComplete(bool success);
};
