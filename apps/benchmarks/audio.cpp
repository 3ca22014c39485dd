// Audio benchmarks: mixing a second with many voices, and reading all sounds.
#include <benchmark/benchmark.h>

#include "engine/audio/audio.h"
#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sounds.h"
#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"

namespace {

void MixASecondOfFiftyVoicesAndMusic(benchmark::State& state) {
  App app;
  app.Part<Audio>().Listen();
  AudioSource& music = SceneObject::Create("music").Add<AudioSource>();
  music.SetClip(app.Part<Assets>().Load<AudioClip>("Music/MusicRoomIntroCastle"));
  music.PlayAt(0);
  Sounds& sounds = app.Part<Sounds>();
  const char* engines[] = {"EngineStandard", "EngineHeavy", "EngineF1",    "EngineBoat", "EngineHover",
                           "EngineMonster",  "EngineRetro", "EngineSilly", "EngineCart", "EngineVintage"};
  const char* others[] = {"CarSkidRoad",  "CarSkidDirt",  "FireHose",      "PUHomingLoop", "PUFlameThrowerLoop",
                          "PUSpikesLoop", "EnvTrainLoop", "EnvPulleyLoop", "PipeInterior", "AmbRain"};
  for (int i = 0; i < 20; ++i) sounds.Play(engines[i % 10], Vector3(), 1, 0.8f + 0.03f * static_cast<float>(i));
  for (int i = 0; i < 40; ++i) sounds.Play(others[i % 10], Vector3(), 1, 0.9f + 0.007f * static_cast<float>(i));
  app.Step(0.1);
  state.counters["voices"] = static_cast<double>(sounds.All().size());
  for (auto _ : state) app.Step(1);
}
BENCHMARK(MixASecondOfFiftyVoicesAndMusic)->Unit(benchmark::kMillisecond);

// As in the main thread when the game starts. The samples are made in other threads.
void ReadAllSounds(benchmark::State& state) {
  for (auto _ : state) {
    App app;
    app.Part<Sounds>().PrepareAll();
  }
}
BENCHMARK(ReadAllSounds)->Unit(benchmark::kMillisecond);

}  // namespace
