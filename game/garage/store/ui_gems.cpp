#include "game/garage/store/ui_gems.h"

#include "game/core/frame_task_runner.h"
#include "game/core/string_library.h"
#include "game/garage/store/store_controller.h"
#include "game/garage/store/ui_vehicle_offer.h"
#include "game/garage/ui_shop.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/iap_monetisation.h"
#include "game/profile/iap_settings.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIGemsPack, UIContext, Gems, FormattedPrice, TextDescription, Sprite, VisiblePopular, VisibleBestValue,
         SoldOut, OnPressed)
BINDABLE(UIGems, UIAbstractContext, ListIAPGems, VisibleLoading, OnClosePressed)

void UIGems::OnVisibilityChanged(bool visible) {
  for (int* task : {&_networkWatch, &_priceWatch}) FrameTaskRunner::End(*task);
  if (!visible) return;
  ParentBinding().StoreController().RequestBillingProducts();
  RefreshGemPacks();
  LogOpening();
  _networkWatch = FrameTaskRunner::RunOnce(ParentBinding().StoreController().WatchNetwork(), this);
  _priceWatch = FrameTaskRunner::RunOnce(KeepPrices(), this);
}

// Packs that are sold out are for sale again from midnight on.
Routine UIGems::KeepPrices() {
  for (;; co_await Seconds(1)) RefreshPrices();
}

void UIGems::LogOpening() const {
  using enum GemsShopOpenLocation;
  const UIMainScrollView& pages = *ParentBinding().MainScrollView;
  GemsShopOpenLocation from = MainMenu;
  if (pages.currentScreen == MenuPage::Home && pages.MainMenu->VehicleOffer->Visible()) from = VehicleOffer;
  if (pages.currentScreen == MenuPage::PrizeDraw) {
    const CarRarity rarity = pages.Shop->CurrentSelectedRarity();
    if (rarity == CarRarity::Rare) from = PrizeMachineRare;
    if (rarity == CarRarity::Epic) from = PrizeMachineEpic;
    if (rarity == CarRarity::Legendary) from = PrizeMachineLegendary;
  }
  AnalyticsTrackerNew::Instance().AddGemsShopOpen(from);
}

void UIGems::RefreshGemPacks() {
  constexpr int Popular = 2, BestValue = 4;  // places in the row
  ListIAPGems.Clear();
  for (GemPack& pack : IAPSettings::Instance()->GemPacks()) {
    const int place = ListIAPGems.Count();
    UIGemsPack& row = ListIAPGems.Add(std::make_shared<UIGemsPack>(Callback<>(this, [this, &pack] { Buy(pack); })));
    row.Gems = pack.gem;
    row.Sprite = pack.sprite;
    row.TextDescription = StringLibrary::GetString(pack.nameLocTag);
    row.VisibleBestValue = place == BestValue;
    row.VisiblePopular = place == Popular;
  }
  RefreshPrices();
}

void UIGems::RefreshPrices() {
  auto& packs = IAPSettings::Instance()->GemPacks();
  for (int i = 0; i < ListIAPGems.Count(); ++i) {
    const auto& product = ShopUtils::ProductOf(packs[static_cast<size_t>(i)]);
    ListIAPGems[i].FormattedPrice = ShopUtils::GetLocalisedPrice(product);
    ListIAPGems[i].SoldOut = product && !IAPMonetisation::Instance().SellsNow(*product) ? 1 : 0;
  }
}

void UIGems::Buy(GemPack& pack) {
  VisibleLoading = true;
  const Callback<bool> finished(this, [this](bool) {
    VisibleLoading = false;
    RefreshPrices();
  });
  ParentBinding().StoreController().PurchaseGemPack(pack, 0, {finished, {}, {}}, false);
}

void UIGems::OnReceivedBillingProducts() {
  for (GemPack& pack : IAPSettings::Instance()->GemPacks()) ShopUtils::RefreshProduct(&pack);
  if (Visible()) RefreshGemPacks();
}
