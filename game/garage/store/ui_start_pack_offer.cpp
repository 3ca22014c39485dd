#include "game/garage/store/ui_start_pack_offer.h"

#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/garage/store/store_controller.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/iap_settings.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIStartPackOffer, UITimedOffer, GemsPrice, CloseButton, PurchaseStartPack)

UIStartPackOffer::UIStartPackOffer(UIMainMenuBinding& binding, bool hasCloseButton)
    : UITimedOffer(binding),
      CloseButton(binding, *this, UIDelayedCloseButton::DEFAULT_DELAY_TIME),
      _hasCloseButton(hasCloseButton) {
  binding.onDisable.Add(this, &UIStartPackOffer::LevelDestroy);
}

// Its countdown stops like that of any offer.
void UIStartPackOffer::LevelDestroy() { App::Current().log.Info("cleaning up start pack offer"); }

void UIStartPackOffer::OnReceivedBillingProducts() {
  GemPack* pack = IAPSettings::Instance()->StartPack();
  if (!pack) return;
  GemsPrice = pack->gem;
  FormattedPrice = ShopUtils::GetLocalisedPrice(ShopUtils::ProductOf(*pack));
}

void UIStartPackOffer::OnVisibilityChanged(bool visible) {
  if (_hasCloseButton) CloseButton.SetVisible(visible);
  UITimedOffer::OnVisibilityChanged(visible);
  if (!visible && _hasCloseButton) ParentBinding().MainScrollView->MainMenu->RefreshBanner();
}

double UIStartPackOffer::SecondsLeft() const {
  const double hours = IAPSettings::Instance()->StartPackOfferTimeHours();
  return Utils::FromEpochSeconds(PlayerState().startPackShowTime) + 3600 * hours - Utils::CurrentUtcTime();
}

std::string UIStartPackOffer::TextOf(int secondsLeft) const {
  return StringLibrary::FormatString("start_pack_timer", secondsLeft / 3600, secondsLeft / 60 % 60);
}

void UIStartPackOffer::PurchaseStartPack() {
  GemPack* pack = IAPSettings::Instance()->StartPack();
  if (!pack || PlayerState().startPackConsumed) return;
  const Callback<bool> finished(this, [this](bool success) {
    if (!success) return;
    PlayerState().startPackConsumed = true;  // must be set before closing, which selects the next banner
    Close();
  });
  const Callback<bool> verified(this, [this](bool isRight) {
    if (!isRight) PlayerState().startPackConsumed = false;
  });
  ParentBinding().StoreController().PurchaseGemPack(*pack, MinutesLeft(), {finished, verified, {}}, false);
}
