// Navigation benchmarks in an arena of 200 x 200 m with 400 obstacles: building the navigation mesh, and finding paths
// from one end to the other.
#include <benchmark/benchmark.h>

#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/object/app.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"

namespace {

void AddBox(App& app, const Vector3& centre, const Vector3& size) {
  SceneObject& object = app.Objects().Create("box");
  object.GetTransform().SetPosition(centre);
  object.Add<BoxCollider>().SetBox({0, 0, 0}, size);
}

void FillArena(App& app) {
  AddBox(app, {0, -0.5f, 0}, {200, 1, 200});
  for (int i = 0; i < 400; ++i) {
    const Vector3 size{app.random.Range(1.0f, 8.0f), 3, app.random.Range(1.0f, 8.0f)};
    AddBox(app, {app.random.Range(-90.0f, 90.0f), 1.5f, app.random.Range(-90.0f, 90.0f)}, size);
  }
}

void BuildNavigationMesh(benchmark::State& state) {
  App app;
  FillArena(app);
  for (auto _ : state) app.Objects().Create("navigation").Add<NavigationMesh>();
}
BENCHMARK(BuildNavigationMesh)->Unit(benchmark::kMillisecond);

void FindPathAcross(benchmark::State& state) {
  App app;
  FillArena(app);
  app.Objects().Create("navigation").Add<NavigationMesh>();
  NavPath path;
  float z = -90;
  for (auto _ : state) {
    app.Part<Navigation>().FindPath({-95, 0, z}, {95, 0, -z}, AllAreas, path);
    if (path.GetState() != NavPath::State::Complete) state.SkipWithError("no way across");
    z = z > 90 ? -90 : z + 7;
  }
}
BENCHMARK(FindPathAcross)->Unit(benchmark::kMicrosecond);

}  // namespace
