#include "game/menu/ui_service_card.h"

#include <algorithm>
#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/menu/ui_main_menu_binding.h"

BINDABLE(UIServiceCard, UIBinding, TextTitle, TextBody, TextLarge, TextSecondsLeft, VisibleClose, VisibleSecondsLeft,
         OnClosePressed)
REGISTER_TYPE(UIServiceCard)

void UIServiceCard::Describe(Description&) {}

void UIServiceCard::Fill(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) {
  TextTitle = title;
  TextBody = text;
  _end = GetApp().clock.RealNow() + seconds;
  _onClosed = std::move(onClosed);
  OnFrame();
  _screens = GetApp().Objects().FindFirst<UIMainMenuBinding>();
  if (_screens) _screens->PushBackButtonAction({this, &UIServiceCard::OnBackPressed});
}

void UIServiceCard::OnFrame() {
  const int seconds = static_cast<int>(std::ceil(std::max(0.0, _end - GetApp().clock.RealNow())));
  if (seconds == _shownSeconds) return;
  _shownSeconds = seconds;
  TextSecondsLeft = std::to_string(seconds);
  VisibleSecondsLeft = seconds > 0;
  VisibleClose = seconds == 0;
}

void UIServiceCard::OnDisable() {
  if (_screens) _screens->PopBackButtonAction({this, &UIServiceCard::OnBackPressed});
}

void UIServiceCard::OnBackPressed() {
  if (VisibleClose.Last()) return OnClosePressed();
  if (_screens) _screens->needClickSoundForBackButtonAction = false;
}

void UIServiceCard::OnClosePressed() {
  const Callback<> onClosed = std::exchange(_onClosed, {});
  Destroy(GetObject());
  onClosed();
}
