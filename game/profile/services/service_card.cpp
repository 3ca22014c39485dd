#include "game/profile/services/service_card.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/world.h"
#include "engine/ui/canvas.h"

ServiceCard* ServiceCard::Show(const std::string& title, const std::string& text, int seconds, Callback<> onClosed) {
  App& app = App::Current();
  const std::vector<Canvas*> canvases = app.Objects().FindAll<Canvas>();
  const auto look = app.Part<Assets>().Load<Template>("screens/service-card");
  if (canvases.empty() || !look) return nullptr;
  Canvas& top = **std::ranges::max_element(canvases, {}, &Canvas::order);
  ServiceCard* card = Instantiate(*look, &top.GetObject()).Find<ServiceCard>();
  card->Fill(title, text, seconds, std::move(onClosed));
  return card;
}
