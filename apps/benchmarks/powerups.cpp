// Frames with many shots. Subtract the time of the frames without any.
#include <benchmark/benchmark.h>

#include "engine/content/template.h"
#include "engine/network/relay_client.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "game/effects/particle_library.h"
#include "game/powerups/weapons/bullet.h"
#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"

namespace {

class Plain {
 public:
  Plain() {
    SceneObject::Create("ground").Add<BoxCollider>().SetBox({0, -0.5f, 0}, {1000, 1, 1000});
    for (const char* part : {"templates/audio", "templates/game"}) {
      Instantiate(*app.Part<Assets>().Load<Template>(part));
    }
    ParticleLibrary::Init();
    client.SetOffline(true);
    client.Create("plain");
    Step();
  }
  void Step() { app.Step(1.0 / 60); }
  // Shoots in all directions.
  void Fire(int count) {
    for (int i = 0; i < count; ++i) {
      const Vector3 forward = Quaternion::AngleAxis(static_cast<float>(i) * 137, Vector3::Up) * Vector3::Forward;
      ProjectileManager::Instance()->RPC(2, NetworkTargets::AllViaServer,
                                         {{Shot::KEY_PROJECTILE, uint8_t{0}},
                                          {Shot::KEY_ORIGIN, forward * 10 + Vector3::Up * 2},
                                          {Shot::KEY_OWNER, 1},
                                          {Shot::KEY_FORWARD, forward},
                                          {Shot::KEY_VELOCITY, Vector3::Zero},
                                          {Shot::KEY_POWERUPTYPE, PowerupType::Turret}});
    }
  }

  App app;
  RelayClient& client = app.Part<RelayClient>();
};

// All frames of a second with this number of bullets in the air.
void LiveBullets(benchmark::State& state) {
  Plain plain;
  int frame = 0;
  for (auto _ : state) {
    if (frame++ % 60 == 0) {
      state.PauseTiming();
      for (Bullet* old : plain.app.Objects().FindAll<Bullet>()) old->ReturnToPool();
      plain.Fire(static_cast<int>(state.range(0)));
      plain.Step();
      plain.Step();
      state.ResumeTiming();
    }
    plain.Step();
  }
}
BENCHMARK(LiveBullets)->Arg(0)->Arg(200)->Unit(benchmark::kMillisecond);

// The frame in which this number of cars fire.
void AllFire(benchmark::State& state) {
  Plain plain;
  for (auto _ : state) {
    state.PauseTiming();
    for (Bullet* old : plain.app.Objects().FindAll<Bullet>()) old->ReturnToPool();
    plain.Step();
    state.ResumeTiming();
    plain.Fire(static_cast<int>(state.range(0)));
    plain.Step();
  }
}
BENCHMARK(AllFire)->Arg(0)->Arg(32)->Unit(benchmark::kMillisecond);

}  // namespace
