// The developers' panel on the home page: does at a press what takes players days. Visible only if the switch for
// statistics is on.
#pragma once

#include <string>

#include "game/core/car_types.h"
#include "game/menu/ui_abstract_context.h"

class DebugContext : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void Init();
  void Shutdown();

  // ---- Money, levels, vehicles.
  void OnAddCoins();
  void OnAddGems();
  void OnPrestigeLevelUpPressed();
  void UnlockAllCommonVehicle() { MaxOutAllVehicleInRarity(CarRarity::Common, false); }
  void UnlockAllRareVehicle() { MaxOutAllVehicleInRarity(CarRarity::Rare, false); }
  void UnlockAllEpicVehicle() { MaxOutAllVehicleInRarity(CarRarity::Epic, false); }
  void UnlockAllLegendaryVehicle() { MaxOutAllVehicleInRarity(CarRarity::Legendary, false); }
  void UnlockSingleCommonVehicle() { MaxOutAllVehicleInRarity(CarRarity::Common, true); }
  void UnlockSingleRareVehicle() { MaxOutAllVehicleInRarity(CarRarity::Rare, true); }
  void UnlockSingleEpicVehicle() { MaxOutAllVehicleInRarity(CarRarity::Epic, true); }
  void UnlockSingleLegendaryVehicle() { MaxOutAllVehicleInRarity(CarRarity::Legendary, true); }
  void UnlockAllVehicle();

  // ---- Move these dates back by a day.
  void AddADaySinceLastPurchaseProduct();
  void AddADaySinceLastLimitTimeOfferShow();
  void AddADaySinceLastLimitTimeOfferPurchase();
  void AddADaySinceRemoteConfigFetch();
  void AddADaySinceStartOfferShow();

  // ---- Prompts and offers, shown and hidden.
  void OnPressShowRateAppPopup();
  void ToggleStarterPackOffer();
  void ToggleStarterPackBanner();
  void ToggleVehicleOffer();
  void ToggleGemsOffer();
  void ShowFacebookReward();
  void ShowFacebookCloudSaveNotification();
  void ForceInterstitialAd();
  void ResetUpgradeDisplay();

  // ---- Missions, reminders, the cloud.
  void UnlockMissions();
  void RefreshMissions();
  void SetGiftNotifications();
  void SetMissionNotifications();
  void ClearCloudSaving();

  Pushed<bool> DebugButtonsVisible;
  Pushed<std::string> IAPDebugInfo;

 private:
  void RefreshIAPDebugInfo();
  void AddADaySince(int64_t& epoch);
  void MaxOutAllVehicleInRarity(CarRarity rarity, bool onlyOneVehicle);
  void ShowVehicles();
  void OnPrestigeLevelUpClosed();
  void ToggleStartPack(UIAbstractContext& form);
};
