#include "tests/game/garage/open_menu.h"

#include "engine/network/relay_client.h"
#include "engine/object/record_text.h"
#include "engine/object/world.h"
#include "game/menu/ui_main_scroll_view.h"

OpenMenu::OpenMenu(const std::string& state, const std::string& folder)
    : app({.scene = "level loader", .width = 1136, .height = 640, .preferences = folder}) {
  app.Part<RelayClient>().Settings().servers.clear();
  if (!state.empty()) {
    EXPECT_TRUE(FromText(state, State()));
    PlayerPersistentState::Save();
  }
  for (int i = 0; i < 600 && !(root && root->MainScrollView->Visible()); ++i) {
    app.Step(1.0 / 60);
    if (!root) root = app.Objects().FindFirst<UIMainMenuBinding>();
  }
  Pass(5);  // until the title has gone
}

void OpenMenu::Pass(double seconds) {
  for (double end = app.clock.Now() + seconds; app.clock.Now() < end && !app.HasEnded();) app.Step(1.0 / 60);
}
