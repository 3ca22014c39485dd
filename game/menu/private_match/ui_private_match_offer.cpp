#include "game/menu/private_match/ui_private_match_offer.h"

#include "game/menu/ui_level_select.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPrivateMatchOffer, UIAbstractContext, CloseButton, OnPressedCreateRoom)

UIPrivateMatchOffer::UIPrivateMatchOffer(UIMainMenuBinding& baseBinding)
    : UIAbstractContext(baseBinding), CloseButton(baseBinding, *this, UIDelayedCloseButton::DEFAULT_DELAY_TIME) {}

void UIPrivateMatchOffer::OnVisibilityChanged(bool visible) {
  CloseButton.SetVisible(visible);
  if (visible) {
    PlayerState().privateMatchOfferShown = true;
    return;
  }
  std::exchange(onClosed, nullptr)();
  ParentBinding().MainScrollView->MainMenu->RefreshBanner();
}

void UIPrivateMatchOffer::OnPressedCreateRoom() {
  SetVisible(false);
  ParentBinding().MainScrollView->MainMenu->LevelSelect->SetVisible(true);
}
