// Rendering benchmarks without the graphics driver's own time: 2,000 solids with 40 materials, and 32 moving vehicles.
#include <benchmark/benchmark.h>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/font.h"
#include "engine/render/graphics.h"
#include "engine/render/model.h"
#include "engine/render/particle_system.h"
#include "engine/render/renderer.h"

namespace {

constexpr int SolidCount = 2000, MaterialCount = 40, VehicleCount = 32, VehicleKinds = 16;

Colour AnyColour(Random& random) { return {random.Value(), random.Value(), random.Value(), 1}; }

struct Arena {
  App app{{.offscreen = true, .width = 320, .height = 180}};
  Model shapes[6], vehicles[VehicleKinds];
  Material materials[MaterialCount];
  std::vector<Transform*> moving;

  Arena() {
    Camera& camera = SceneObject::Create("camera").Add<Camera>();
    camera.GetTransform().SetPosition({-35, 49, -35});
    camera.GetTransform().SetForward({35, -49, 35});
    camera.size = 30;
    for (int i = 0; i < 6; ++i) {
      ModelPart part;
      part.shape = static_cast<Shape>(i);
      part.outline = {{0, 0}, {1, 0}, {0, 1}};
      part.painted = true;
      shapes[i].Build({part});
    }
    for (Material& material : materials) material.values.Set(ValueIdOf("_Color"), AnyColour(app.decoration));
    for (int i = 0; i < SolidCount; ++i) {
      const Vector2 at = app.decoration.InUnitDisc() * 40;
      Add(shapes[i % 6], {at.x, 0, at.y}).SetMaterial(&materials[i % MaterialCount]);
    }
    AddVehicles();
  }

  void AddVehicles() {
    for (Model& vehicle : vehicles) {
      std::vector<ModelPart> parts(10);
      for (ModelPart& part : parts) part.position = app.decoration.InUnitSphere();
      vehicle.Build(parts);
    }
    for (int i = 0; i < VehicleCount; ++i) {
      MeshRenderer& renderer = Add(vehicles[i % VehicleKinds], {});
      ShaderParameters values;
      values.Set(ValueIdOf("_Color"), AnyColour(app.decoration));
      renderer.SetValues(values);
      moving.push_back(&renderer.GetTransform());
    }
  }

  MeshRenderer& Add(Mesh& mesh, const Vector3& position) {
    SceneObject& object = SceneObject::Create("solid");
    object.GetTransform().SetPosition(position);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(&mesh);
    return renderer;
  }
};

void DrawArena(benchmark::State& state) {
  Arena arena;
  Graphics& graphics = arena.app.Part<Graphics>();
  arena.app.Step(1.0 / 60);  // does everything that is done only once
  double own = 0, driver = 0;
  for (auto _ : state) {
    for (Transform* one : arena.moving) one->SetPosition(arena.app.decoration.InUnitSphere() * 20);
    arena.app.Step(1.0 / 60);
    own += graphics.LastFrame().ownSeconds;
    driver += graphics.LastFrame().driverSeconds;
  }
  const double frames = static_cast<double>(state.iterations());
  state.counters["own ms"] = 1000 * own / frames;
  state.counters["driver ms"] = 1000 * driver / frames;
  state.counters["draw calls"] = graphics.LastFrame().drawCalls;
  state.counters["triangles"] = graphics.LastFrame().triangles;
}
BENCHMARK(DrawArena)->Unit(benchmark::kMillisecond)->Iterations(30);

// 3,000 live particles in 30 systems, without and with drawing. The graphics driver's time does not count.
void FlyParticles(benchmark::State& state) {
  App app({.offscreen = state.range(0) != 0, .width = 64, .height = 36});
  Camera& camera = SceneObject::Create("camera").Add<Camera>();
  camera.GetTransform().SetPosition({0, 0, -50});
  for (int i = 0; i < 30; ++i) {
    ParticleSystem& system = SceneObject::Create("smoke").Add<ParticleSystem>();
    system.burst = 100;
    system.rate = 0;
    system.lifeTime = 1000;
    system.startSpeed = 0.01f;
    system.variety = 0;
    system.spin = 90;
    system.Play();
  }
  Graphics& graphics = app.Part<Graphics>();
  for (int i = 0; i < 3; ++i) app.Step(1.0 / 60);
  double own = 0;
  for (auto _ : state) {
    app.Step(1.0 / 60);
    own += graphics.LastFrame().ownSeconds;
  }
  state.counters["own ms"] = 1000 * own / static_cast<double>(state.iterations());
  state.counters["draw calls"] = graphics.LastFrame().drawCalls;
}
BENCHMARK(FlyParticles)->Unit(benchmark::kMillisecond)->Arg(0)->Arg(1);

// A Chinese character that was not drawn before.
void DrawNewLetter(benchmark::State& state) {
  App app;
  TextureAtlas& atlas = app.Part<TextureAtlas>();
  Font& font = *Font::Default(app);
  char32_t sign = 0x4e00;
  for (auto _ : state) {
    const char text[] = {static_cast<char>(0xe0 | sign >> 12), static_cast<char>(0x80 | (sign >> 6 & 63)),
                         static_cast<char>(0x80 | (sign & 63)), 0};
    ++sign;
    for (const auto& letter : font.Lay(text).letters) Font::PlaceOf(*letter.glyph, atlas);
    if (!atlas.TakesLetters()) app.Step(0);
  }
}
BENCHMARK(DrawNewLetter)->Unit(benchmark::kMillisecond)->Iterations(1000);

}  // namespace
