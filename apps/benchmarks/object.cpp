// Benchmarks of the object layer: creating an App, and frames with many components or routines.
#include <benchmark/benchmark.h>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"

namespace {

constexpr int ComponentCount = 10000, RoutineCount = 1000;

class Idle : public Component {
 public:
  void OnFrame() override { benchmark::DoNotOptimize(this); }
  Routine Beat() {
    while (true) co_await NextFrame();
  }
};

void MakeApp(benchmark::State& state) {
  for (auto _ : state) {
    App app;
    benchmark::DoNotOptimize(&app);
  }
}
BENCHMARK(MakeApp)->Unit(benchmark::kMicrosecond);

// 10,000 components, a hundred per object.
std::vector<Component*> Fill(App& app) {
  std::vector<Component*> components;
  for (int i = 0; i < ComponentCount / 100; ++i) {
    SceneObject& object = app.Objects().Create("crowd");
    for (int k = 0; k < 100; ++k) components.push_back(&object.Add<Idle>());
  }
  return components;
}

// The baseline for the next benchmark: the same calls without a frame.
void CallVirtually(benchmark::State& state) {
  App app;
  const std::vector<Component*> components = Fill(app);
  for (auto _ : state) {
    for (Component* component : components) component->OnFrame();
  }
}
BENCHMARK(CallVirtually)->Unit(benchmark::kMicrosecond);

void StepWithFrameCalls(benchmark::State& state) {
  App app;
  Fill(app);
  app.Step(0.01);
  for (auto _ : state) app.Step(0.01);
}
BENCHMARK(StepWithFrameCalls)->Unit(benchmark::kMicrosecond);

void StepWithRoutines(benchmark::State& state) {
  App app;
  Idle& idle = app.Objects().Create("crowd").Add<Idle>();
  for (int i = 0; i < RoutineCount; ++i) idle.Start(idle.Beat());
  for (auto _ : state) app.Step(0.01);
}
BENCHMARK(StepWithRoutines)->Unit(benchmark::kMicrosecond);

}  // namespace
