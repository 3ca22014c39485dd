/*
 * Tests the runner that plays coroutines frame by frame on hosts borrowed from a pool. Small
 * routines count their steps through a pointer, so a test can tell how far a task came, while the
 * owner counts the stop callbacks and Hosts() shows whether hosts were given back. Tasks are
 * started through static calls on FrameTaskRunner, and Step then moves the app on by whole frames.
 */
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/core/frame_task_runner.h"
#include "game/core/generic_pool.h"
#include "tests/support/app_test.h"

namespace {

class Owner : public Referable {
 public:
  void OnStop() { ++stopped; }
  int stopped = 0;
};

// Counts before it waits, so the first step falls into the call that starts the task. With 2
// frames, steps is 1 at once and 2 after the next frame, and the routine ends in the frame after
// that; with 0 frames it ends without ever waiting.
Routine Count(int* steps, int frames) {
  for (int i = 0; i < frames; ++i) {
    ++*steps;
    co_await NextFrame();
  }
}

// Takes its id as a guess from the caller, because its first step runs before RunOnce has returned
// the real one.
Routine StopSelf(int id, int* steps) {
  FrameTaskRunner::DestroyRunner(id, true);
  ++*steps;  // runs until the next co_await
  co_await NextFrame();
  ++*steps;
}

Routine Fail() {
  co_await NextFrame();
  throw std::runtime_error("broken");
}

Routine Await(RoutineHandle task, int* steps) {
  co_await task;
  *steps = -1;
}

// Starts a task in OnDestroy, and stops its former one.
class LateStarter : public Component {
 public:
  void OnStart() override { task = FrameTaskRunner::RunOnce(Count(&steps, 100), this, 7); }
  // Covers both kinds of start from inside OnDestroy, a routine and a delayed call, with an owner
  // that is itself being destroyed.
  void OnDestroy() override {
    FrameTaskRunner::DestroyRunner(task, true);
    FrameTaskRunner::RunOnce(Count(&steps, 100), this, 7);
    FrameTaskRunner::RunDelayed([] {}, 1, this);
  }
  int task = -1, steps = 0;
};

class FrameTasks : public AppTest {
 protected:
  int Hosts() { return FrameTaskRunner::HostPool().ActiveCount(); }

  std::unique_ptr<Owner> owner = std::make_unique<Owner>();
  // Must stay below owner, since members are initialised in the order of declaration and this one
  // uses the pointer.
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
  EXPECT_EQ(owner->stopped, 1);  // clearing a group calls no callbacks
  // Of three tasks one was stopped by id and one with group 2; the task in group 3 still holds its
  // host, and it alone adds a step below.
  EXPECT_EQ(Hosts(), 1);
  steps = 0;
  Step();
  EXPECT_EQ(steps, 1);
  FrameTaskRunner::CleanUp();
  // Ids start again from 0 after CleanUp.
  EXPECT_EQ(FrameTaskRunner::RunOnce(Count(&steps, 1), owner.get()), 0);
}

TEST_F(FrameTasks, MayStopThemselves) {
  int steps = 0;
  // The id 0 is right because this is the first task that the runner starts in this test.
  FrameTaskRunner::RunOnce(StopSelf(0, &steps), owner.get(), 1, onStop);
  Step(3);
  EXPECT_EQ(steps, 1);
  EXPECT_EQ(owner->stopped, 1);
  EXPECT_EQ(Hosts(), 0);
}

TEST_F(FrameTasks, ReturnTheirHostEvenIfTheyFail) {
  FrameTaskRunner::RunOnce(Fail(), owner.get(), 1, onStop);
  FrameTaskRunner::RunDelayed([] { throw std::runtime_error("late"); }, 0.01f, owner.get(), 1);
  Callback<> badStop(owner.get(), [] { throw std::runtime_error("stop"); });
  int steps = 0;
  const int id = FrameTaskRunner::RunOnce(Count(&steps, 9), owner.get(), 1, badStop);
  FrameTaskRunner::DestroyRunner(id, true);
  Step(3);
  // Only the first task was given onStop, so this 1 shows that a routine which throws still
  // reports its end.
  EXPECT_EQ(owner->stopped, 1);
  EXPECT_EQ(steps, 1);
  EXPECT_EQ(Hosts(), 0);
  EXPECT_FALSE(FrameTaskRunner::IsGroupRunning(1));
  // The exceptions end up in the log and do not come out of Step or DestroyRunner, so one broken
  // task cannot stop the others.
  for (const char* thrown : {"broken", "late", "stop"}) EXPECT_TRUE(app.log.Expect(Log::Level::Exception, thrown));
}

TEST_F(FrameTasks, CanBeAwaited) {
  int steps = 0;
  SceneObject& waiting = SceneObject::Create("waiting");
  auto& starter = waiting.Add<LateStarter>();
  starter.Start(Await(FrameTaskRunner::RunOnceYield(Count(&steps, 3), owner.get()), &steps));
  Step(2);
  // One step at the start and one in each of two frames make 3. The task ends in the third frame,
  // and only then may the waiting routine write -1.
  EXPECT_EQ(steps, 3);
  Step(2);
  EXPECT_EQ(steps, -1);
}

TEST_F(FrameTasks, MayStartAndStopWhileTheGameEnds) {
  // One object is made before any task has run and one after, so the end of the game meets
  // starters on both sides of the hosts' age.
  SceneObject::Create("older than the hosts").Add<LateStarter>();
  Step();
  SceneObject::Create("younger").Add<LateStarter>();
  Step();
  EXPECT_TRUE(FrameTaskRunner::IsGroupRunning(7));
  app.Quit();
  Step();
  EXPECT_TRUE(app.HasEnded());
}

TEST_F(FrameTasks, DelayedCallsNeedALivingOwner) {
  int calls = 0;
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0, owner.get());
  EXPECT_EQ(calls, 1);
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0.1f, owner.get());
  FrameTaskRunner::RunDelayed([&] { ++calls; }, 0.2f, owner.get());
  // Eight frames reach past 0.1 but not past 0.2. The next eight would bring the last call, but
  // its owner is gone by then: it is dropped and its host still goes back.
  Step(8);
  EXPECT_EQ(calls, 2);
  owner.reset();
  Step(8);
  EXPECT_EQ(calls, 2);
  EXPECT_EQ(Hosts(), 0);
}

TEST_F(FrameTasks, BorrowMoreHostsWhenAllAreBusy) {
  int steps = 0;
  // Every running task keeps a host to itself, so 65 tasks need 65 hosts; two steps each make 130.
  for (int i = 0; i < 65; ++i) FrameTaskRunner::RunOnce(Count(&steps, 2), owner.get());
  EXPECT_EQ(Hosts(), 65);
  EXPECT_EQ(steps, 65);
  Step(3);
  EXPECT_EQ(Hosts(), 0);
  EXPECT_EQ(steps, 130);
}
