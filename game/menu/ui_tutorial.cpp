#include "game/menu/ui_tutorial.h"

#include "game/core/utils.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UITutorial, UIAbstractContext, VisiblePopupIntro, VisiblePopupCrownInfo, VisibleContinueButton,
         VisibleWideScreen, VisibleTutorialElement, OnContinuePressed)

UITutorial::UITutorial(UIMainMenuBinding& parentBinding) : UIAbstractContext(parentBinding) {
  using States = UIMainMenuBinding::States;
  parentBinding.StateMachine()
      .Configure(States::TutorialLoading)
      .SubstateOf(States::Connected)
      .Permit(MenuTrigger::Go, States::Game)
      .OnEntry([this] {
        ParentBinding().MainScrollView->SetVisible(false);
        ParentBinding().VisibleBG = false;
      });
}

void UITutorial::ShowPopupIntro(const Callback<>& onPressed) {
  VisiblePopupIntro = true;
  WaitForPlayer(onPressed);
}

void UITutorial::ShowPopupCrownInfo(const Callback<>& onPressed) {
  VisiblePopupCrownInfo = true;
  auto goOn = [onPressed] {
    AnalyticsTrackerNew::Instance().AddTutorialEnemy();
    onPressed();
  };
  WaitForPlayer({this, goOn});
}

void UITutorial::WaitForPlayer(const Callback<>& onPressed) {
  VisibleContinueButton = false;
  Utils::After(1, this, [this, onPressed] {
    VisibleContinueButton = true;
    _onContinue = onPressed;
    if (ParentBinding().AutoPlay()) Utils::After(1, this, &UITutorial::OnContinuePressed);
  });
}

void UITutorial::HidePopups() {
  VisiblePopupIntro = false;
  VisiblePopupCrownInfo = false;
  VisibleContinueButton = false;
}

void UITutorial::OnContinuePressed() {
  if (!_onContinue) return;
  HidePopups();
  std::exchange(_onContinue, nullptr)();
}
