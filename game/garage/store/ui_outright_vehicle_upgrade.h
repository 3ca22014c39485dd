// Offers the next level of a vehicle for gems, if the store sells levels directly, or else leads to the prize draw.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

struct VehicleDefinition;

class UIOutrightVehicleUpgrade : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void Show(const VehicleDefinition& vehicle);
  void Close() { SetVisible(false); }
  void OnButtonTryYourLuckPressed();
  void OnButtonUpgradePressed();

  Pushed<std::string> CarName;
  Pushed<int> OutrightVehicleUpgradePrice;
  Pushed<int> VisibleGachaIcon;  // by its rarity

 protected:
  Callback<> BackAction() override { return {this, &UIOutrightVehicleUpgrade::Close}; }

 private:
  const VehicleDefinition* _vehicleDefinition = nullptr;
};
