#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "game/core/frame_task_runner.h"
#include "game/core/generic_pool.h"

namespace {

class Owner : public Referable {
 public:
  void OnStop() { ++stopped; }
  int stopped = 0;
};

Routine Count(int* steps, int frames) {
  for (int i = 0; i < frames; ++i) {
    ++*steps;
    co_await NextFrame();
  }
}

Routine StopSelf(int id, int* steps) {
  FrameTaskRunner::DestroyRunner(id, true);
  ++*steps;  // runs on to its next wait
  co_await NextFrame();
  ++*steps;
}

Routine Fail() {
  co_await NextFrame();
  throw std::runtime_error("broken");
}

class FrameTasks : public testing::Test {
 protected:
  void Step(int frames = 1) {
    while (frames-- > 0) app.Step(1.0 / 60);
  }
  int Hosts() { return FrameTaskRunner::HostPool().ActiveCount(); }

  App app;
  std::unique_ptr<Owner> owner = std::make_unique<Owner>();
  Callback<> onStop{owner.get(), &Owner::OnStop};
};

}  // namespace

TEST_F(FrameTasks, RunTheirFirstStepAtOnceAndTellTheirOwnerWhenTheyEnd) {
  int steps = 0;
  EXPECT_EQ(FrameTaskRunner::RunOnce(Count(&steps, 2), owner.get(), 5, onStop), 0);
  EXPECT_EQ(steps, 1);
  EXPECT_TRUE(FrameTaskRunner::IsGroupRunning(5));
  Step(3);
  EXPECT_EQ(steps, 2);
  EXPECT_EQ(owner->stopped, 1);
  EXPECT_FALSE(FrameTaskRunner::IsGroupRunning(5));
  EXPECT_EQ(Hosts(), 0);
  EXPECT_EQ(FrameTaskRunner::RunOnce(Count(&steps, 0), owner.get(), 5, onStop), 1);
  EXPECT_EQ(owner->stopped, 2);  // ended before its id was known
}

TEST_F(FrameTasks, StopByIdOrByGroup) {
  int steps = 0;
  const int id = FrameTaskRunner::RunOnce(Count(&steps, 100), owner.get(), 2, onStop);
  FrameTaskRunner::RunOnce(Count(&steps, 100), owner.get(), 2, onStop);
  FrameTaskRunner::RunOnce(Count(&steps, 100), owner.get(), 3, onStop);
  FrameTaskRunner::DestroyRunner(id, true);
  FrameTaskRunner::DestroyRunner(id, true);  // harmless
  EXPECT_EQ(owner->stopped, 1);
  FrameTaskRunner::ClearGroup(2);
  EXPECT_EQ(owner->stopped, 1);  // a cleared group tells nobody
  EXPECT_EQ(Hosts(), 1);
  steps = 0;
  Step();
  EXPECT_EQ(steps, 1);
  FrameTaskRunner::CleanUp();
  EXPECT_EQ(FrameTaskRunner::RunOnce(Count(&steps, 1), owner.get()), 0);
}

TEST_F(FrameTasks, MayStopThemselvesAndMayFail) {
  int steps = 0;
  FrameTaskRunner::RunOnce(StopSelf(0, &steps), owner.get(), 1, onStop);
  FrameTaskRunner::RunOnce(Fail(), owner.get(), 1, onStop);
  Step(3);
  EXPECT_EQ(steps, 1);
  EXPECT_EQ(owner->stopped, 2);
  EXPECT_EQ(Hosts(), 0);
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "broken"));
}

TEST_F(FrameTasks, DelayedCallsNeedALivingOwner) {
  int calls = 0;
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0, owner.get());
  EXPECT_EQ(calls, 1);
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0.1f, owner.get());
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0.2f, owner.get());
  Step(8);
  EXPECT_EQ(calls, 2);
  owner.reset();
  Step(8);
  EXPECT_EQ(calls, 2);
  EXPECT_EQ(Hosts(), 0);
}

TEST_F(FrameTasks, BorrowMoreHostsWhenAllAreBusy) {
  int steps = 0;
  for (int i = 0; i < 65; ++i) FrameTaskRunner::RunOnce(Count(&steps, 2), owner.get());
  EXPECT_EQ(Hosts(), 65);
  EXPECT_EQ(steps, 65);
  Step(3);
  EXPECT_EQ(Hosts(), 0);
  EXPECT_EQ(steps, 130);
}
