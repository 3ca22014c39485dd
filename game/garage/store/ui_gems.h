// The gem shop.
#pragma once

#include <memory>
#include <string>

#include "engine/render/texture.h"
#include "game/menu/ui_abstract_context.h"
#include "game/ui_framework/context_list.h"

struct GemPack;

class UIGemsPack : public UIContext {
 public:
  explicit UIGemsPack(Callback<> onPressed) : _onPressed(std::move(onPressed)) {}
  const ContextMembers& Members() const override;
  void OnPressed() { _onPressed(); }

  Pushed<int> Gems;
  Pushed<std::string> FormattedPrice, TextDescription;
  Pushed<Ref<Texture>> Sprite;
  Pushed<bool> VisiblePopular, VisibleBestValue;
  Pushed<int> SoldOut;  // 1: until tomorrow

 private:
  Callback<> _onPressed;
};

class UIGems : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void OnReceivedBillingProducts();
  void OnClosePressed() { SetVisible(false); }

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UIGems::OnClosePressed}; }

 private:
  void RefreshGemPacks();
  void RefreshPrices();
  Routine KeepPrices();
  void LogOpening() const;
  void Buy(GemPack& pack);

  ContextList<UIGemsPack> ListIAPGems;
  Pushed<bool> VisibleLoading;
  int _networkWatch = -1, _priceWatch = -1;  // frame tasks
};
