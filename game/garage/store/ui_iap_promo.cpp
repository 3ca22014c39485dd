#include "game/garage/store/ui_iap_promo.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UIIAPPromo, UIAbstractContext, FormattedPrice, FormattedDiscountedPrice, TimeLeft, TextPercentOff, CloseButton)

UIIAPPromo::UIIAPPromo(UIMainMenuBinding& baseBinding, bool hasCloseButton)
    : UIAbstractContext(baseBinding), _hasCloseButton(hasCloseButton) {}

void UIIAPPromo::OnVisibilityChanged(bool visible) {
  if (_hasCloseButton) CloseButton.SetVisible(visible);
}
