// A gem pack that is offered for some minutes.
#pragma once

#include "engine/render/texture.h"
#include "game/garage/store/ui_timed_offer.h"

struct GemPack;

class UIGemPackOffer : public UITimedOffer {
 public:
  using UITimedOffer::UITimedOffer;
  const ContextMembers& Members() const override;
  void OnReceivedBillingProducts() override;
  void PurchaseGemPack();

  Pushed<std::string> ReferenceFormattedPrice;  // former price, struck through
  Pushed<int> GemsPrice;
  Pushed<Ref<Texture>> Sprite;

 protected:
  double SecondsLeft() const override { return SecondsOfLimitedOffer(); }

 private:
  GemPack* OfferedPack() const;  // null if the store no longer has it
};
