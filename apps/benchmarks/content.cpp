// Content benchmarks: reading a file of a megabyte, and copying a template.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/record_text.h"
#include "engine/object/world.h"

namespace {

class Piece : public Component {
 public:
  static void Describe(Description& d) {
    d.Field("_speed", &Piece::speed).Field("_name", &Piece::name).Field("_place", &Piece::place);
    d.Field("_sizes", &Piece::sizes).Field("_first", &Piece::first);
  }
  void OnCreate() override { benchmark::DoNotOptimize(this); }
  float speed = 0;
  std::string name;
  Vector3 place;
  std::vector<int> sizes;
  Ref<Piece> first;
};

// An object with 19 children, each with a component of five fields, one of which is a reference.
std::string TwentyObjects() {
  const std::string component = R"("components": [{"type": "Piece", "_speed": 2.5, "_name": "a piece of it",
      "_place": [1, 2, 3], "_sizes": [1, 2, 3, 4], "_first": "piece 0"}])";
  std::string text = "{" + component + R"(, "children": [)";
  for (int i = 0; i < 19; ++i)
    text += (i ? ", {" : "{") + ("\"name\": \"piece " + std::to_string(i)) + "\", " + component + "}";
  return text + "]}";
}

void InstantiateTwentyObjects(benchmark::State& state) {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "content_benchmark";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "twenty.json") << TwentyObjects();
  App app({.content = folder.string()});
  Ref<Template> twenty = app.Part<Assets>().Load<Template>("twenty");
  for (auto _ : state) {
    SceneObject& copy = Instantiate(*twenty, Vector3::Zero, Quaternion::Identity);
    state.PauseTiming();
    Destroy(copy);
    app.Objects().RunDestruction();
    state.ResumeTiming();
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(InstantiateTwentyObjects)->Unit(benchmark::kMicrosecond);

void ReadMegabyte(benchmark::State& state) {
  std::string text = "[";
  while (text.size() < 1000000) text += (text.size() > 1 ? ",\n" : "") + TwentyObjects();
  text += "]";
  for (auto _ : state) benchmark::DoNotOptimize(ValueFromText(text));
  state.SetBytesProcessed(static_cast<int64_t>(text.size()) * state.iterations());
}
BENCHMARK(ReadMegabyte)->Unit(benchmark::kMillisecond);

}  // namespace

REGISTER_TYPE(Piece)
