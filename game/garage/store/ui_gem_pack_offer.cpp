#include "game/garage/store/ui_gem_pack_offer.h"

#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/garage/store/store_controller.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/iap_monetisation.h"
#include "game/profile/iap_settings.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIGemPackOffer, UITimedOffer, ReferenceFormattedPrice, GemsPrice, Sprite, PurchaseGemPack)

GemPack* UIGemPackOffer::OfferedPack() const {
  auto& packs = IAPSettings::Instance()->GemPacksSpecial();
  const int index = PlayerState().lastLimitTimeOfferGemPackIndex;
  return index >= 0 && index < std::ssize(packs) ? &packs[index] : nullptr;
}

void UIGemPackOffer::OnReceivedBillingProducts() {
  GemPack* pack = OfferedPack();
  if (!pack) return;
  GemsPrice = pack->gem;
  Sprite = pack->sprite;
  FormattedPrice = ShopUtils::GetLocalisedPrice(ShopUtils::ProductOf(*pack));
  const std::string& reference = pack->ReferenceIAPProductID();
  const auto before = reference.empty() ? nullptr : IAPMonetisation::Instance().GetBillingProduct(reference);
  ReferenceFormattedPrice = before ? "<s>" + before->LocalizedPrice + "</s>" : "";
}

void UIGemPackOffer::PurchaseGemPack() {
  GemPack* pack = OfferedPack();
  if (!pack) return;
  const Callback<bool> finished(this, [this](bool success) {
    if (!success) return;
    PlayerState().lastLimitTimeOfferPurchaseTime = Utils::GetEpochSeconds(Utils::CurrentUtcTime());
    PlayerState().lastLimitTimeOfferConsumed = true;
    Close();
    AudioManager::Instance()->UIPurchase();
  });
  ParentBinding().StoreController().PurchaseGemPack(*pack, MinutesLeft(), {finished, {}, {}}, false);
}
