// The game in its window.
#include <random>

#include "engine/device/window_loop.h"
#include "engine/object/app.h"
#include "engine/render/screen.h"

int main() {
  App app({.scene = "level loader",
           .headless = false,
           .seed = std::random_device()(),
           .preferences = DataFolder("Quendarine", "Zembrathorn")});
  Screen& screen = app.Part<Screen>();
  if (!screen.CanDraw()) return 1;  // the log says why
  screen.SetTitle("Zembrathorn");
  RunInWindow(app);
}
