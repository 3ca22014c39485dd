#include "game/effects/music_manager.h"

#include <cmath>

#include "engine/audio/audio.h"
#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/app.h"
#include "tests/support/content_folder.h"

namespace {

using enum MusicManager::MusicClip;
using enum MusicManager::Sync;

// Each track is two bars long and starts with a beep of its own loudness.
std::string Track(int decibels) {
  return R"({"type": "AudioClip", "length": 4, "loops": true, "loudness": )" + std::to_string(decibels) +
         R"(, "layers": [{"wave": "Square", "pitch": 441, "attack": 0, "hold": 0.2, "decay": 0.01}]})";
}

const Files Content{{"Music/MusicMenuIntro.json", Track(-10)},
                    {"Music/MusicMenuLoop.json", Track(-20)},
                    {"Music/Arena.json", Track(-30)},
                    {"music.json", R"({"components": [{"type": "AudioSource"}, {"type": "MusicManager",
                       "_defaultAudioSource": "", "_musicTrackInfo": [
                         {"clipID": "MenuIntro", "fileName": "MusicMenuIntro"},
                         {"clipID": "MenuLoop", "fileName": "MusicMenuLoop"},
                         {"clipID": "MenuOutro", "fileName": "Missing"},
                         {"clipID": "RoomIntro", "fileName": "Arena"}]}]})"}};

class MusicManagerTest : public testing::Test {
 protected:
  MusicManagerTest() {
    app.Part<Audio>().Listen();
    music = Instantiate(*app.Part<Assets>().FindTemplate("music")).Find<MusicManager>();
  }

  // Runs on and records the start of each beep, in samples, with the loudness of its track.
  void Run(double seconds) {
    const int frames = static_cast<int>(std::lround(seconds * 60));
    for (int i = 0; i < frames; ++i) {
      app.Step(1.0 / 60);
      for (float sample : app.Part<Audio>().Heard()) {
        const int64_t now = count++ / 2;
        if (std::fabs(sample) < 1e-3f) continue;
        if (now - last > 4410) beeps.push_back({now, static_cast<int>(std::lround(20 * std::log10(sample)))});
        last = now;
      }
    }
  }

  struct Beep {
    int64_t at;
    int loudness;
  };
  ContentFolder folder{Content};
  App app{folder.Options()};
  Ref<MusicManager> music;
  std::vector<Beep> beeps;
  int64_t count = 0, last = -44100;
};

constexpr int64_t Beat = 22050;

}  // namespace

TEST_F(MusicManagerTest, TracksFollowEachOtherOnTheBeat) {
  music->QueueMenuMusic();
  Run(6.2);
  music->QueueIntroMusic(RoomIntro);  // the loop started on the first beat of a bar
  Run(6);
  ASSERT_GE(beeps.size(), 4u);
  const int64_t start = beeps[0].at;
  EXPECT_EQ(beeps[1].at - start, 8 * Beat);  // the loop starts exactly at the intro's end
  EXPECT_LT(beeps[1].loudness, beeps[0].loudness);
  EXPECT_EQ((beeps[2].at - start) % (4 * Beat), 0);  // on a bar
  EXPECT_LT(beeps[2].loudness, beeps[1].loudness);
  EXPECT_EQ(beeps[3].at - beeps[2].at, 8 * Beat);  // and loops
  EXPECT_EQ(music->CurrentClip(), RoomIntro);
}

TEST_F(MusicManagerTest, ALongPauseOfTheGameLosesNoBeat) {
  music->QueueMenuMusic();
  Run(3.9);
  app.Step(1.3);  // over the end of the intro
  count += static_cast<int64_t>(app.Part<Audio>().Heard().size());
  Run(8);
  ASSERT_GE(beeps.size(), 3u);
  EXPECT_EQ((beeps.back().at - beeps[0].at) % Beat, 0);
  EXPECT_EQ(music->CurrentClip(), MenuLoop);
}

TEST_F(MusicManagerTest, SkipsMissingTracks) {
  Run(1);
  music->QueueMusic(None, NextBeat);
  EXPECT_EQ(app.log.Lines().back().text, "Queue Music target audio source is null");
  Run(1);
  EXPECT_EQ(music->CurrentClip(), None);
  music->QueueMusic(MenuOutro, NextBeat);  // it has no file: silence, then the menu's music
  Run(2);
  EXPECT_EQ(music->CurrentClip(), MenuLoop);
  EXPECT_EQ(beeps.size(), 1u);
}

TEST_F(MusicManagerTest, KeepsOnlyTracksThatAreNeededNext) {
  auto isLoaded = [&](const char* name) { return app.Part<Assets>().Load<AudioClip>(name)->IsLoaded(); };
  music->QueueMenuMusic();
  Run(2);
  EXPECT_TRUE(isLoaded("Music/MusicMenuIntro"));
  music->QueueIntroMusic(RoomIntro);
  music->QueueIntroMusic(RoomIntro);
  Run(5);
  EXPECT_FALSE(isLoaded("Music/MusicMenuIntro"));
  EXPECT_FALSE(isLoaded("Music/MusicMenuLoop"));
  EXPECT_TRUE(isLoaded("Music/Arena"));
}
