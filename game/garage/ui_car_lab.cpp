#include "game/garage/ui_car_lab.h"

#include "game/core/string_library.h"
#include "game/garage/ui_prestige_info.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UICarLab, UIAbstractContext, TextComeBackLater, VisibleComeBackLater, VisibleCurtains, VisibleMainView,
         Vehicle1, Vehicle2, Vehicle3, Vehicle4, Info1, Info2, Info3, Info4, OnComeBackLaterPressed)

void UICarLab::Initialise() {
  TextComeBackLater = StringLibrary::FormatString("carlab_coming_soon", REQUIRED_PRESTIGE_LEVEL);
  VisibleCurtains = true;
  VisibleComeBackLater = true;
  VisibleMainView = false;
}

void UICarLab::OnComeBackLaterPressed() { ParentBinding().PrestigeInfo->SetVisible(true); }
