// A real window, on SDL's driver for machines without a display.
#include "engine/render/screen.h"

#include <SDL2/SDL.h>

#include "engine/object/app.h"
#include "engine/render/graphics.h"

TEST(Screen, ResizingTheWindowScalesTheDrawingArea) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  App app({.headless = false, .width = 1000, .height = 600});
  Screen& screen = app.Part<Screen>();
  ASSERT_TRUE(screen.CanDraw());
  EXPECT_FALSE(SDL_IsTextInputActive());  // otherwise keys go to input methods
  app.Part<Graphics>();
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  EXPECT_FALSE(SDL_GetWindowFlags(window) & SDL_WINDOW_SHOWN);  // nothing is drawn yet
  screen.SetResolution(700, 420, false);
  screen.SetDpi(400);
  app.Step(0.02);
  EXPECT_TRUE(SDL_GetWindowFlags(window) & SDL_WINDOW_SHOWN);

  const struct {
    int windowWidth, windowHeight, width, height;
  } cases[] = {{500, 300, 350, 210}, {1, 1, 1, 1}, {1001, 333, 701, 233}, {1000, 600, 700, 420}};
  for (const auto& one : cases) {
    SDL_SetWindowSize(window, one.windowWidth, one.windowHeight);
    screen.PollEvents();
    app.Step(0.02);
    EXPECT_EQ(screen.DeviceWidth(), one.windowWidth);
    EXPECT_EQ(screen.Dpi(), 400);
    EXPECT_EQ(screen.Width(), one.width);
    EXPECT_EQ(screen.Height(), one.height);
    EXPECT_EQ(screen.FromWindow(0, static_cast<float>(one.windowHeight)), Vector2());
  }
}

TEST(Screen, AKeyTogglesFullScreen) {
  App app({.offscreen = true});
  Screen& screen = app.Part<Screen>();
  screen.SetResolution(700, 420, true);
  const struct {
    SDL_Keycode key;
    bool fills;
  } cases[] = {{SDLK_ESCAPE, true}, {SDLK_F11, false}, {SDLK_ESCAPE, false}, {SDLK_F11, true}};
  for (const auto& one : cases) {
    app.Step(0.02);
    SDL_Event event{.key = {.type = SDL_KEYDOWN, .keysym = {.sym = one.key}}};
    SDL_PushEvent(&event);
    screen.PollEvents();
    app.Step(0.02);
    EXPECT_EQ(screen.IsFullScreen(), one.fills);
  }
}

// Simulates vertical sync and a game that needs a few milliseconds for each frame.
TEST(FramePacing, ReachesTheWantedRateOnEveryScreen) {
  for (const int wanted : {60, 30}) {
    for (const int screen : {50, 59, 60, 75, 90, 120, 144, 165, 240}) {
      const FramePacing pacing = FramePacing::For(screen, wanted);
      const double picture = 1.0 / screen;
      double now = 0, planned = 0;
      int frames = 0;
      for (; now < 10; ++frames) {
        const double began = now, shown = began + 0.004;
        const double last = std::floor(began / picture) * picture + pacing.interval * picture;
        now = std::max(std::ceil(shown / picture) * picture, last) + 1e-6;
        now = std::max(now, pacing.Next(began, planned));
      }
      EXPECT_NEAR(frames, 10 * std::min(wanted, screen), 12) << screen << " Hz, " << wanted << " wanted";
    }
  }
}
