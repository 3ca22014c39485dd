#include "game/profile/services/service_card.h"

#include <algorithm>
#include <cmath>

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/ui/canvas.h"
#include "game/menu/ui_main_menu_binding.h"

BINDABLE(ServiceCard, UIBinding, TextTitle, TextBody, TextLarge, TextSecondsLeft, VisibleClose, VisibleSecondsLeft,
         OnClosePressed)
REGISTER_TYPE(ServiceCard)

void ServiceCard::Describe(Description&) {}

ServiceCard* ServiceCard::Show(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) {
  App& app = App::Current();
  const std::vector<Canvas*> canvases = app.Objects().FindAll<Canvas>();
  const auto look = app.Part<Assets>().Load<Template>("screens/service-card");
  if (canvases.empty() || !look) return nullptr;
  Canvas& top = **std::ranges::max_element(canvases, {}, &Canvas::order);
  ServiceCard& card = *Instantiate(*look, &top.GetObject()).Find<ServiceCard>();
  card.TextTitle = title;
  card.TextBody = text;
  card._end = app.clock.RealNow() + seconds;
  card._onClosed = std::move(onClosed);
  card.OnFrame();
  card._screens = app.Objects().FindFirst<UIMainMenuBinding>();
  if (card._screens) card._screens->PushBackButtonAction({&card, &ServiceCard::OnBackPressed});
  return &card;
}

void ServiceCard::OnFrame() {
  const int seconds = static_cast<int>(std::ceil(std::max(0.0, _end - GetApp().clock.RealNow())));
  if (seconds == _shownSeconds) return;
  _shownSeconds = seconds;
  TextSecondsLeft = std::to_string(seconds);
  VisibleSecondsLeft = seconds > 0;
  VisibleClose = seconds == 0;
}

void ServiceCard::OnDisable() {
  if (_screens) _screens->PopBackButtonAction({this, &ServiceCard::OnBackPressed});
}

void ServiceCard::OnBackPressed() {
  if (VisibleClose.Last()) return OnClosePressed();
  if (_screens) _screens->needClickSoundForBackButtonAction = false;
}

void ServiceCard::OnClosePressed() {
  const Callback<> onClosed = std::exchange(_onClosed, {});
  Destroy(GetObject());
  onClosed();
}
