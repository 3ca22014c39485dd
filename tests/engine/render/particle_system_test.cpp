#include "engine/render/particle_system.h"

#include "engine/object/app.h"
#include "engine/object/scene_object.h"

TEST(ParticleSystem, EmitsAtItsRateAndKeepsParticlesAfterStop) {
  App app;
  const Random::State before = app.random.Save();
  ParticleSystem& system = SceneObject::Create("smoke").Add<ParticleSystem>();
  system.rate = 100;
  system.variety = 0;
  system.lifeTime = 3;
  auto play = [&](double seconds) {
    for (int i = 0; i < seconds * 50 + 0.5; ++i) app.Step(0.02);
    return system.Count();
  };
  EXPECT_NEAR(play(0.5), 50, 2);
  system.rate = 0;
  EXPECT_NEAR(play(0.1), 50, 2);
  system.rate = 1e30f;  // a mistake in the content must not hang the game
  system.cap = 200;
  EXPECT_EQ(play(0.5), 200);
  system.Stop();
  EXPECT_EQ(play(0.1), 200);
  EXPECT_TRUE(system.IsPlaying());

  // Particles don't age while the object is inactive or game time is paused.
  system.playOnAwake = false;
  system.GetObject().SetActive(false);
  EXPECT_EQ(play(2), 200);
  system.GetObject().SetActive(true);
  app.clock.SetTimeScale(0);
  const int alive = play(0.1);
  EXPECT_GT(alive, 0);
  EXPECT_EQ(play(2), alive);
  app.clock.SetTimeScale(1);
  EXPECT_EQ(play(3), 0);
  EXPECT_FALSE(system.IsPlaying());

  system.looping = false;
  system.cap = 1000;
  system.rate = 100;
  system.duration = 0.3f;
  system.Play();
  EXPECT_NEAR(play(0.8), 30, 1);
  EXPECT_EQ(app.random.Save(), before);  // decoration must not use the random numbers of the game's rules
}

TEST(ParticleSystem, EmitsAlongItsObjectsForwardAxis) {
  App app;
  ParticleSystem& system = SceneObject::Create("hose").Add<ParticleSystem>();
  system.GetTransform().SetPosition({10, 0, 0});
  system.GetTransform().SetForward(Vector3::Right);
  system.startSpeed = 10;
  system.rate = 100;
  system.lifeTime = 5;
  system.variety = system.angle = 0;
  for (int i = 0; i < 50; ++i) app.Step(0.02);
  const Box bounds = system.Bounds();
  EXPECT_NEAR(bounds.Max().x, 20, 0.3f);
  EXPECT_NEAR(bounds.Min().x, 10, 0.01f);
  EXPECT_NEAR(bounds.extents.y, 0, 1e-3f);
}
