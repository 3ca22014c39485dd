#include "engine/audio/mixer.h"

#include <cmath>

namespace {

std::shared_ptr<SampleBuffer> Record(std::vector<std::vector<float>> channels) {
  auto sound = std::make_shared<SampleBuffer>(channels[0].size());
  sound->Fill({std::move(channels)});
  return sound;
}

std::shared_ptr<SampleBuffer> Level(int length, float level = 0.5f) {
  return Record({std::vector<float>(static_cast<size_t>(length), level)});
}

std::vector<float> Left(Mixer& mixer, int count) {
  std::vector<float> both(static_cast<size_t>(2 * count)), left;
  mixer.Mix(both.data(), count);
  for (size_t i = 0; i < both.size(); i += 2) left.push_back(both[i]);
  return left;
}

int FirstSound(const std::vector<float>& samples) {
  for (size_t i = 0; i < samples.size(); ++i) {
    if (std::fabs(samples[i]) > 1e-4f) return static_cast<int>(i);
  }
  return -1;
}

}  // namespace

TEST(Mixer, StartsAndEndsAtTheExactSample) {
  Mixer mixer({0});
  Voice first, second;
  first.sound = second.sound = Level(1000);
  first.loops = second.loops = true;
  first.start = 1001;
  first.end = second.start = 3333;
  second.right = 0;
  mixer.Add(first);
  mixer.Add(second);
  std::vector<float> sound;
  for (int part : {500, 1, 77, 2000, 2422}) {  // the result must not depend on the sizes of the requests
    const auto more = Left(mixer, part);
    sound.insert(sound.end(), more.begin(), more.end());
  }
  EXPECT_EQ(mixer.Now(), 5000);
  EXPECT_EQ(FirstSound(sound), 1001);
  EXPECT_NEAR(sound[1001], 0.5f, 1e-3f);
  EXPECT_NEAR(sound[3000], 0.5f, 1e-3f);
  EXPECT_LT(sound[3332], 0.01f);  // faded out by then
  EXPECT_NEAR(sound[3333], 0.5f, 1e-3f);
  EXPECT_TRUE(first.hasEnded);
  EXPECT_FALSE(second.hasEnded);
}

TEST(Mixer, ALateStartSkipsWhatWasMissed) {
  std::vector<float> ramp(44100);
  for (size_t i = 0; i < ramp.size(); ++i) ramp[i] = static_cast<float>(i) / 44100;
  Mixer mixer({0});
  Left(mixer, 10000);
  Voice late;
  late.sound = Record({ramp});
  late.start = 4000;
  late.speed = 2;
  mixer.Add(late);
  const auto sound = Left(mixer, 2000);
  EXPECT_NEAR(sound[1500], 2 * (11500 - 4000) / 44100.0f, 1e-3f);
}

TEST(Mixer, LoopsWithoutAGapAtAnySpeed) {
  const double turn = 6.283185307;
  std::vector<float> wave(441);
  for (size_t i = 0; i < wave.size(); ++i) wave[i] = 0.5f * static_cast<float>(std::sin(turn * i / 441));
  for (float speed : {0.37f, 1.0f, 2.9f}) {
    Mixer mixer({0});
    Voice voice;
    voice.sound = Record({wave});
    voice.loops = true;
    voice.speed = speed;
    mixer.Add(voice);
    const auto sound = Left(mixer, 20000);
    for (int i = 500; i < 20000; ++i) {
      ASSERT_LT(std::fabs(sound[i] - sound[i - 1]), 0.5 * turn * speed / 441 + 1e-3) << speed << ' ' << i;
    }
  }
}

TEST(Mixer, ResumesAPausedBusWhereItStopped) {
  Mixer mixer({0, 0});
  Voice voice;
  voice.sound = Level(3000);
  voice.bus = 1;
  mixer.Add(voice);
  Left(mixer, 1000);
  mixer.GetBus(1).isPaused = true;
  Left(mixer, 500);
  const int64_t stopped = voice.position;
  EXPECT_EQ(FirstSound(Left(mixer, 5000)), -1);
  EXPECT_EQ(voice.position, stopped);
  mixer.GetBus(1).isPaused = false;
  EXPECT_NEAR(Left(mixer, 1000)[900], 0.5f, 1e-3f);
  Left(mixer, 2000);
  EXPECT_TRUE(voice.hasEnded);

  Voice ended;
  ended.sound = Level(3000);
  ended.loops = true;
  ended.bus = 1;
  mixer.Add(ended);
  Left(mixer, 500);
  mixer.GetBus(1).isPaused = true;
  Left(mixer, 500);
  ended.Stop();
  Left(mixer, 500);
  EXPECT_TRUE(ended.hasEnded) << "else it would be heard once more when the bus goes on";
}

TEST(Mixer, ChangesVolumesAndStopsWithoutAClick) {
  Mixer mixer({0, 0});
  Voice voice;
  voice.sound = Level(100);
  voice.loops = true;
  voice.bus = 1;
  mixer.Add(voice);
  auto sound = Left(mixer, 1000);
  auto go = [&] {
    const auto more = Left(mixer, 1000);
    sound.insert(sound.end(), more.begin(), more.end());
  };
  mixer.GetBus(1).volume = 0.1f, go();
  voice.left = 2, go();
  mixer.GetBus(1).lowPass = 300, go();
  voice.Stop(), go();
  for (size_t i = 300; i < sound.size(); ++i) ASSERT_LT(std::fabs(sound[i] - sound[i - 1]), 0.01f) << i;
  EXPECT_LT(std::fabs(sound.back()), 1e-3f);
  EXPECT_TRUE(voice.hasEnded);
}

TEST(Mixer, LimitsPeaksAndRecovers) {
  Mixer mixer({0});
  Voice quiet, loud[20];
  quiet.sound = Level(100, 0.3f);
  quiet.loops = true;
  mixer.Add(quiet);
  for (Voice& voice : loud) {
    voice.sound = Level(300, 0.9f);
    voice.start = 5077;
    mixer.Add(voice);
  }
  const auto sound = Left(mixer, 44100);
  for (float sample : sound) ASSERT_LT(std::fabs(sample), 0.9f);
  EXPECT_GT(sound[5100], 0.8f);
  EXPECT_NEAR(sound.back(), 0.3f, 1e-3f);
}
