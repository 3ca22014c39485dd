// The game in its window: play [--server HOST:PORT], to meet others there instead of on the region's relay.
#include <random>
#include <string_view>

#include "engine/device/window_loop.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/render/screen.h"

int main(int count, char** arguments) {
  App app({.scene = "level loader",
           .headless = false,
           .seed = std::random_device()(),
           .preferences = DataFolder("Quendarine", "Zembrathorn")});
  Screen& screen = app.Part<Screen>();
  if (!screen.CanDraw()) return 1;  // the log says why
  screen.SetTitle("Zembrathorn");
  if (count == 3 && std::string_view(arguments[1]) == "--server") app.Part<RelayClient>().SetServer(arguments[2]);
  RunInWindow(app);
}
