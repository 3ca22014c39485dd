#include "game/garage/store/ui_outright_vehicle_upgrade.h"

#include "game/core/string_library.h"
#include "game/garage/ui_vehicle_select.h"
#include "game/library/rarity_definitions.h"
#include "game/library/vehicle_library.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIOutrightVehicleUpgrade, UIAbstractContext, CarName, OutrightVehicleUpgradePrice, VisibleGachaIcon, Close,
         OnButtonTryYourLuckPressed, OnButtonUpgradePressed)

void UIOutrightVehicleUpgrade::Show(const VehicleDefinition& vehicle) {
  _vehicleDefinition = &vehicle;
  SetVisible(true);
  CarName = StringLibrary::FormatString("upgrade_vehicle", StringLibrary::GetString(vehicle.nameLocTag));
  OutrightVehicleUpgradePrice = RarityDefinitions::GetOutrightUpgradeGemCost(vehicle.rarity);
  VisibleGachaIcon = vehicle.rarity;
}

void UIOutrightVehicleUpgrade::OnButtonTryYourLuckPressed() {
  Close();
  ParentBinding().MainScrollView->VehicleSelect->OnGachaPressed();
}

void UIOutrightVehicleUpgrade::OnButtonUpgradePressed() {
  Close();
  ParentBinding().MainScrollView->VehicleSelect->PurchaseOutrightVehicle(_vehicleDefinition, true);
}
