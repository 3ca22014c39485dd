// Checks the game's sounds, as far as they can be measured.
#include <cmath>
#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

#include "engine/audio/audio_clip.h"
#include "engine/audio/loudness.h"
#include "engine/audio/sounds.h"
#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "game/effects/audio_manager.h"
#include "game/effects/music_manager.h"

TEST(Sounds, ExistForEveryNameInTheCode) {
  App app;
  Sounds& sounds = app.Part<Sounds>();
  int count = 0;
  const std::regex call("\\b(Play|PlayAt|PlayOf|PlayWith|PlaySound\\w*|PlayParticleSound)\\(\\s*\"(\\w+)\"");
  for (auto& file : std::filesystem::recursive_directory_iterator("game")) {
    if (!file.is_regular_file()) continue;
    std::stringstream text;
    text << std::ifstream(file.path()).rdbuf();
    const std::string code = text.str();
    for (std::sregex_iterator found(code.begin(), code.end(), call), end; found != end; ++found, ++count) {
      EXPECT_TRUE(sounds.Exists((*found)[2].str())) << (*found)[2] << " in " << file.path();
    }
  }
  EXPECT_GT(count, 90) << "run the tests from the repository's root";

  AudioManager& audio = SceneObject::Create("audio").Add<AudioManager>();
  for (auto type : AllOf<AudioManager::AudioEngineType>()) {
    audio.UpdateEnginePitch(1, type);
    ASSERT_EQ(sounds.All().size(), 1u) << NameOf(type);
    audio.StopAllEngines();
  }
}

TEST(Sounds, AShotStandsOutFromEightEngines) {
  App app;
  auto make = [&](const std::string& name) { return app.Part<Assets>().Load<AudioClip>("sounds/" + name)->Make(1); };
  Waveform engines{{std::vector<float>(22050)}};
  for (const char* name : {"Standard", "Heavy", "F1", "Monster", "Cart", "Motorbike", "Boat", "Vintage"}) {
    const Waveform engine = make("Engine" + std::string(name));
    for (size_t i = 0; i < 22050; ++i) engines.channels[0][i] += engine.channels[0][i];
  }
  for (const char* shot : {"PUTurret", "PURailGunFire", "PUHomingFire", "CarCrash", "Explosion", "HitBullet"}) {
    EXPECT_GT(LoudnessOf(make(shot)), LoudnessOf(engines) + 2) << shot;
  }
}

TEST(Sounds, MusicFillsWholeBarsOfItsBeat) {
  App app;
  for (const std::string& path : app.Part<Assets>().List()) {
    if (!path.starts_with("Music/")) continue;
    EXPECT_EQ(app.Part<Assets>().Load<AudioClip>(path)->Length() % (2 * SampleBuffer::Rate), 0) << path;
  }
}
