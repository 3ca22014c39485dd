// A vehicle, or a further copy of one, that is offered for some minutes.
#pragma once

#include "engine/math/vector.h"
#include "game/garage/store/ui_timed_offer.h"
#include "game/profile/player_persistent_state.h"

struct GemPack;

class UIVehicleOffer : public UITimedOffer {
 public:
  using UITimedOffer::UITimedOffer;
  const ContextMembers& Members() const override;
  void RefreshContents() { OnReceivedBillingProducts(); }
  void OnReceivedBillingProducts() override;
  void PurchaseVehicle();

  Pushed<std::string> VehicleName, VehicleModel, TextTitle;
  Pushed<int> PrestigePoint;  // points that it gives
  Pushed<bool> VisibleLegendary;
  Pushed<Vector3> VehicleScale;

 protected:
  double SecondsLeft() const override { return SecondsOfLimitedOffer(); }

 private:
  GemPack* OfferedPack() const;
  void Add(const std::string& vehicle);
  void TakeBack(const std::string& vehicle);
  void Reveal();
  PlayerPersistentState::AddOwnedVehicleResult _added;  // shown to the player later
};
