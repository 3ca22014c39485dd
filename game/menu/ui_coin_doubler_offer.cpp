#include "game/menu/ui_coin_doubler_offer.h"

#include "game/core/string_library.h"
#include "game/effects/audio_manager.h"
#include "game/garage/store/store_controller.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/iap_settings.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UICoinDoublerOffer, UIAbstractContext, FormattedPrice, VisibleCoinDoublerActive, CoinDoublerExpiredTime,
         PurchaseCoinDoubler, Close)

std::string UICoinDoublerOffer::TextTimeLeft() { return TextOf(PlayerPersistentState::Load().CoinDoublerTimeLeft()); }

std::string UICoinDoublerOffer::TextOf(double seconds) {
  const int minutes = static_cast<int>(seconds / 60);
  return StringLibrary::FormatString("coin_doubler_timer", minutes / 1440, minutes / 60 % 24, minutes % 60);
}

void UICoinDoublerOffer::OnVisibilityChanged(bool visible) {
  if (!visible) return;
  AudioManager::Instance()->UIShowOffer();
  RefreshUI();
  if (!PlayerState().CoinDoublerBought()) AnalyticsTrackerNew::Instance().AddDoublerShopOpen();
}

void UICoinDoublerOffer::RefreshUI() {
  const bool isActive = PlayerState().CoinDoublerBought();
  VisibleCoinDoublerActive = isActive;
  if (isActive) CoinDoublerExpiredTime = TextTimeLeft();
  RefreshPrice();
}

void UICoinDoublerOffer::RefreshPrice() {
  GemPack* pack = IAPSettings::Instance()->CoinDoublerOffer();
  FormattedPrice = ShopUtils::GetLocalisedPrice(pack ? ShopUtils::ProductOf(*pack) : nullptr);
}

void UICoinDoublerOffer::BackButtonClose() {
  SetVisible(false);
  ParentBinding().needClickSoundForBackButtonAction = false;
}

void UICoinDoublerOffer::PurchaseCoinDoubler() {
  GemPack* pack = IAPSettings::Instance()->CoinDoublerOffer();
  if (!pack || PlayerState().CoinDoublerBought()) return;
  const int64_t start = PlayerState().coinDoublerStartTime, end = PlayerState().coinDoublerEndTime;
  const auto finish = [this](bool success) {
    if (success) OnFinished();
  };
  const auto verify = [this, start, end](bool verified) {
    if (!verified) TakeBack(start, end);
  };
  const auto confirm = [this](bool success) {
    if (success) RefreshUI();
  };
  ParentBinding().StoreController().PurchaseGemPack(*pack, 0, {{this, finish}, {this, verify}, {this, confirm}}, true);
}

void UICoinDoublerOffer::OnFinished() {
  PlayerPersistentState& state = PlayerState();
  state.SetCoinDoublerTime();
  ++state.coinDoublerPurchases;
  RefreshUI();
  AnalyticsTrackerNew::Instance().AddDoublerPurchase(state.coinDoublerPurchases);
}

void UICoinDoublerOffer::TakeBack(int64_t startTime, int64_t endTime) {
  PlayerPersistentState& state = PlayerState();
  state.coinDoublerStartTime = startTime;
  state.coinDoublerEndTime = endTime;
  if (state.coinDoublerPurchases > 0) --state.coinDoublerPurchases;
  RefreshUI();
}
