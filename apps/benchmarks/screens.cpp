// Benchmarks of a full screen without the graphics driver's own time: 2,000 elements, 400 of them texts. Nothing
// changes, one text changes in each frame, or all elements move.
#include <benchmark/benchmark.h>

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/world.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/rect_transform.h"

namespace {

struct FullScreen {
  App app{{.offscreen = true, .width = 1136, .height = 640}};
  Camera* camera = nullptr;
  SceneObject* page = nullptr;
  std::vector<Label*> labels;

  FullScreen() {
    auto& canvas = SceneObject::Create("canvas");
    canvas.Add<RectTransform>();
    camera = &SceneObject::Create("camera").Add<Camera>();
    canvas.Add<Canvas>().camera = camera;
    page = &app.Objects().Create("page", &canvas);
    page->Add<RectTransform>();
    const char* const pictures[] = {"screens/art/button", "screens/art/plate", "icons/coin", "icons/star", "icons/gem"};
    for (int i = 0; i < 2000; ++i) {
      SceneObject& object = app.Objects().Create("element", page);
      auto& rectangle = object.Add<RectTransform>();
      rectangle.SetAnchoredPosition({static_cast<float>(i % 50) * 22 - 540, static_cast<float>(i / 50) * 15 - 300});
      rectangle.SetSizeDelta({60, 30});
      if (i % 5) {
        object.Add<Image>().SetPicture(app.Part<Assets>().Load<Texture>(pictures[i % 5]).Get());
      } else {
        labels.push_back(&object.Add<Label>());
        labels.back()->SetText("Text " + std::to_string(i));
      }
    }
    for (int i = 0; i < 30; ++i) app.Step(1.0 / 60);  // until all glyphs are in the texture atlas
  }

  // Without an active camera, or a software renderer would take most of the time.
  template <class F>
  void Run(benchmark::State& state, F change) {
    state.counters["draw calls"] = app.Part<Graphics>().LastFrame().drawCalls;
    camera->SetEnabled(false);
    int frame = 0;
    for (auto _ : state) {
      change(frame++);
      app.Step(1.0 / 60);
    }
  }
};

void Still(benchmark::State& state) {
  FullScreen().Run(state, [](int) {});
}
void OneTextChanges(benchmark::State& state) {
  FullScreen screen;
  screen.Run(state, [&](int frame) { screen.labels[7]->SetText(std::to_string(frame)); });
}
void AllMoves(benchmark::State& state) {
  FullScreen screen;
  screen.Run(state, [&](int frame) {
    screen.page->Find<RectTransform>()->SetAnchoredPosition({static_cast<float>(frame % 50), 0});
  });
}
BENCHMARK(Still)->Unit(benchmark::kMillisecond);
BENCHMARK(OneTextChanges)->Unit(benchmark::kMillisecond);
BENCHMARK(AllMoves)->Unit(benchmark::kMillisecond);

}  // namespace
