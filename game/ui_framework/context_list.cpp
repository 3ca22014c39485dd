#include "game/ui_framework/context_list.h"

#include "engine/object/app.h"

void KeepUntilNextFrame(std::shared_ptr<void> item) {
  if (App* app = App::CurrentOrNone()) app->Post([item] {});
}
