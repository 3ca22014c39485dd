#include "game/garage/store/ui_upcoming_car_purchase.h"

#include "game/core/string_extensions.h"
#include "game/core/string_library.h"
#include "game/garage/ui_vehicle_select.h"
#include "game/library/rarity_definitions.h"
#include "game/library/vehicle_library.h"
#include "game/match/private_match/private_match_settings.h"
#include "game/menu/adaptable_section_settings.h"
#include "game/menu/private_match/ui_private_match_offer.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPurchaseVehicle, UIContext, Visible, VehicleModel, VehicleName, VehicleExtraInfo, VehicleRarity, GemPrice,
         VisibleAward, VisibleClaim, Purchase, Award)
BINDABLE(UIUpcomingCarPurchase, UIAbstractContext, Vehicle1, Vehicle2, CloseButton)

void UIPurchaseVehicle::SetVehicle(const VehicleDefinition* vehicle) {
  _vehicle = vehicle;
  VehicleModel = vehicle ? vehicle->name : "";
  VehicleName = vehicle ? StringLibrary::GetString(vehicle->nameLocTag) : "";
  VehicleExtraInfo = vehicle ? StringLibrary::GetString(vehicle->ExtraInfoLocTag()) : "";
  VehicleRarity = vehicle ? RarityStringUtils::GetString(vehicle->rarity) : "";
  GemPrice = vehicle ? vehicle->advancedPurchaseGemPrice : 0;
  const bool isReward =
      vehicle && FastCompare(vehicle->name, PrivateMatchSettings::Instance()->PrivateMatchRewardCar());
  VisibleAward = isReward;
  VisibleClaim = isReward && PlayerPersistentState::Load().privateMatchRewardAcquired;
  Visible = vehicle != nullptr;
}

UIUpcomingCarPurchase::UIUpcomingCarPurchase(UIMainMenuBinding& parentBinding) : UIAbstractContext(parentBinding) {
  for (UIPurchaseVehicle* card : {&Vehicle1, &Vehicle2}) {
    card->OnPurchase.Add(this, &UIUpcomingCarPurchase::OnPurchase);
    card->OnAward.Add(this, &UIUpcomingCarPurchase::OnAwardVehicle);
  }
}

const VehicleDefinition* UIUpcomingCarPurchase::Missing(const std::string& name) const {
  return PlayerState().HasCollectVehicle(name) ? nullptr : VehicleLibrary().GetByName(name);
}

void UIUpcomingCarPurchase::OnVisibilityChanged(bool visible) {
  CloseButton.SetVisible(visible);
  if (!visible) return;
  const AdaptableSectionSettings& settings = ParentBinding().AdaptableSectionSettings();
  Vehicle1.SetVehicle(Missing(settings.upcomingVehicle1));
  Vehicle2.SetVehicle(Missing(settings.upcomingVehicle2));
  if (std::exchange(PlayerState().upcomingCarBannerShown, true)) return;
  AnalyticsTrackerNew::Instance().AddUpcomingCarDisplay();
}

void UIUpcomingCarPurchase::OnPurchase(const VehicleDefinition* vehicle) {
  if (!vehicle || !Visible()) return;
  SetVisible(false);
  ParentBinding().MainScrollView->VehicleSelect->PurchaseAdvancedVehicle(
      vehicle, true, {this, &UIUpcomingCarPurchase::OnPurchaseComplete});
}

void UIUpcomingCarPurchase::OnAwardVehicle(const VehicleDefinition* vehicle) {
  if (!vehicle || !Visible()) return;
  SetVisible(false);
  UIMainScrollView& pages = *ParentBinding().MainScrollView;
  if (!PlayerState().privateMatchRewardAcquired) return pages.MainMenu->PrivateMatchOffer->SetVisible(true);
  pages.VehicleSelect->AwardAdvancedVehicle(vehicle, true, {this, &UIUpcomingCarPurchase::OnPurchaseComplete});
}

void UIUpcomingCarPurchase::OnPurchaseComplete(bool success) {
  if (!success) SetVisible(true);
}
