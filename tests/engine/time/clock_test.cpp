#include "engine/time/clock.h"

#include <cstdlib>
#include <ctime>

namespace {

int StepsOf(Clock& clock, double seconds) {
  clock.BeginFrame(seconds);
  int steps = 0;
  while (clock.BeginStep()) ++steps;
  clock.EndSteps();
  return steps;
}

}  // namespace

TEST(Clock, LimitsLongFramesOnlyForGameTime) {
  Clock clock(1700000000, 120);
  EXPECT_EQ(StepsOf(clock, 5), 15);
  EXPECT_DOUBLE_EQ(clock.Now(), 0.3);
  EXPECT_FLOAT_EQ(clock.Delta(), 0.3f);
  EXPECT_DOUBLE_EQ(clock.UnscaledNow(), 5);
  EXPECT_DOUBLE_EQ(clock.RealNow(), 5);
  EXPECT_DOUBLE_EQ(clock.Utc(), 1700000005);
  EXPECT_DOUBLE_EQ(clock.Local(), 1700007205);
}

TEST(Clock, TimeScaleActsFromTheNextFrameOn) {
  Clock clock(0, 0);
  clock.BeginFrame(0.1);
  clock.SetTimeScale(0.5f);
  EXPECT_EQ(clock.TimeScale(), 1);
  clock.BeginFrame(0.1);
  EXPECT_FLOAT_EQ(clock.Delta(), 0.05f);
  EXPECT_FLOAT_EQ(clock.UnscaledDelta(), 0.1f);
  clock.SetTimeScale(-1);
  EXPECT_EQ(StepsOf(clock, 0.1), 0);
  EXPECT_DOUBLE_EQ(clock.Now(), 0.15);
  EXPECT_DOUBLE_EQ(clock.UnscaledNow(), 0.3);
}

TEST(Clock, OnlyRealTimeAndTheWallClockRunDuringAPause) {
  Clock clock(100, 0);
  clock.BeginFrame(0.1);
  clock.PassWhilePaused(7);
  EXPECT_DOUBLE_EQ(clock.UnscaledNow(), 0.1);
  EXPECT_DOUBLE_EQ(clock.RealNow(), 7.1);
  EXPECT_DOUBLE_EQ(clock.Utc(), 107.1);
  EXPECT_EQ(clock.FrameCount(), 1);
}

TEST(Clock, StepsHaveTheirOwnTimesBetweenTwoFrames) {
  Clock clock(0, 0);
  clock.SetTimeScale(0.5f);
  clock.BeginFrame(0.03);  // 0.015 s of game time: no step yet
  EXPECT_FALSE(clock.BeginStep());
  EXPECT_FLOAT_EQ(clock.StepFraction(), 0.75f);
  clock.BeginFrame(0.1);  // up to 0.065 s: steps at 0.02, 0.04, 0.06
  for (double moment : {0.02, 0.04, 0.06}) {
    ASSERT_TRUE(clock.BeginStep());
    EXPECT_DOUBLE_EQ(clock.Now(), moment);
    EXPECT_DOUBLE_EQ(clock.UnscaledNow(), 2 * moment);
    EXPECT_FLOAT_EQ(clock.Delta(), 0.05f);
  }
  EXPECT_FALSE(clock.BeginStep());
  EXPECT_DOUBLE_EQ(clock.Now(), 0.065);
}

TEST(Clock, FramesAsLongAsAStepHaveOneStepEach) {
  Clock clock(0, 0);
  for (int frame = 0; frame < 100000; ++frame) ASSERT_EQ(StepsOf(clock, 0.02), 1) << frame;
}

TEST(Clock, FollowsTheDeviceWhenAsked) {
  Clock clock(100, 0);
  setenv("TZ", "Test-5:30", 1);
  clock.FollowDevice();
  clock.BeginFrame(3600);  // is ignored: the device's clock counts
  EXPECT_NEAR(clock.Utc(), static_cast<double>(std::time(nullptr)), 2);
  EXPECT_DOUBLE_EQ(clock.Local() - clock.Utc(), 5.5 * 3600);
  unsetenv("TZ");
  tzset();
}
