#include "engine/time/routine.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "engine/time/log.h"

namespace {

// Runs frames like an App, with the phases in which a routine can begin to wait or resume.
struct Frames {
  Clock clock{0, 0};
  Log log;
  RoutineRunner runner{clock, log};
  std::string phase = "outside";
  int steps = 0;
  std::function<void()> during = [] {};  // called in each phase

  void Run(double seconds = 0.02) {
    clock.BeginFrame(seconds);
    while (clock.BeginStep()) {
      ++steps;
      Enter("step call");
      runner.EndSimulation();
      Enter("contact call");
      phase = "step";
      runner.RunStep();
    }
    clock.EndSteps();
    Enter("frame call");
    phase = "frame";
    runner.RunFrame();
    Enter("late call");
    phase = "end";
    runner.RunEndOfFrame();
    Enter("destruction");
    phase = "outside";
  }
  void Enter(const char* name) {
    phase = name;
    during();
  }
  RoutineHandle Start(Routine routine, const void* owner = nullptr) {
    return runner.Start(std::move(routine), owner, "siren");
  }
  std::string Place() const { return std::to_string(clock.FrameCount()) + " " + phase + " " + std::to_string(steps); }
};

Routine NoteEnd(Frames* frames, Wait wait, std::string* place) {
  co_await wait;
  *place = frames->Place();
}

struct Case {
  const char* wait;
  const char* begins;  // phase of frame 2, directly or in a routine that resumes in it; each frame has two steps
  const char* ends;    // frame, phase and number of steps so far
  const char* endsAtTimeScale0;
};

Wait WaitOf(std::string_view name, const Frames& frames) {
  if (name == "frame") return NextFrame();
  if (name == "no seconds") return Seconds(0);
  if (name == "minus a second") return Seconds(-1);
  if (name == "not a number") return Seconds(NAN);
  if (name == "a step and a half") return Seconds(0.03);
  if (name == "two frames") return Seconds(0.08);
  if (name == "two real frames") return RealSeconds(0.08);
  if (name == "end") return EndOfFrame();
  if (name == "step") return NextStep();
  return Until([&frames] { return frames.clock.FrameCount() >= 2; });
}

}  // namespace

TEST(Routine, EachWaitEndsInItsPhase) {
  // At time scale 0, time stops one frame after the beginning.
  const Case cases[] = {
      {"frame", "step call", "3 frame 6", "3 frame 4"},
      {"frame", "frame call", "3 frame 6", "3 frame 4"},
      {"frame", "frame", "3 frame 6", "3 frame 4"},
      {"frame", "end", "3 frame 6", "3 frame 4"},
      {"no seconds", "frame call", "3 frame 6", "3 frame 4"},
      {"minus a second", "late call", "3 frame 6", "3 frame 4"},
      {"not a number", "frame call", "3 frame 6", "3 frame 4"},
      {"a step and a half", "step call", "3 frame 6", ""},
      {"two frames", "step call", "4 frame 8", ""},
      {"two frames", "frame call", "4 frame 8", ""},
      {"two frames", "frame", "4 frame 8", ""},
      {"two real frames", "frame call", "4 frame 8", "4 frame 4"},
      {"end", "step call", "2 end 4", "2 end 4"},
      {"end", "frame", "2 end 4", "2 end 4"},
      {"end", "end", "3 end 6", "3 end 4"},
      {"end", "destruction", "3 end 6", "3 end 4"},
      {"step", "step call", "2 step 3", "2 step 3"},
      {"step", "contact call", "2 step 4", "2 step 4"},
      {"step", "step", "2 step 4", "2 step 4"},
      {"step", "frame call", "3 step 5", ""},
      {"condition", "step call", "3 frame 6", "3 frame 4"},
      {"condition", "frame", "3 frame 6", "3 frame 4"},
  };
  for (const Case& one : cases) {
    for (float scale : {1.0f, 0.0f}) {
      Frames frames;
      std::string place;
      bool begun = false;
      auto begin = [&] {
        if (!begun) frames.Start(NoteEnd(&frames, WaitOf(one.wait, frames), &place));
        begun = true;
      };
      frames.Run(0.04);
      frames.clock.SetTimeScale(1);
      const std::string_view phase = one.begins;
      if (phase == "frame")
        frames.Start([](std::function<void()> begin) -> Routine {
          co_await NextFrame();
          begin();
        }(begin));
      if (phase == "step")
        frames.Start([](std::function<void()> begin) -> Routine {
          co_await NextStep();
          begin();
        }(begin));
      if (phase == "end")
        frames.Start([](std::function<void()> begin) -> Routine {
          co_await EndOfFrame();
          begin();
        }(begin));
      frames.during = [&] {
        if (frames.phase == phase) begin();
      };
      for (int frame = 2; frame < 10; ++frame) {
        frames.Run(0.04);
        frames.clock.SetTimeScale(scale);
      }
      EXPECT_EQ(place, scale > 0 ? one.ends : one.endsAtTimeScale0)
          << one.wait << " begun in " << one.begins << " at time scale " << scale;
    }
  }
}

namespace {

using Notes = std::vector<std::string>;

// Counts its instances, as the compiler copies or destroys some variables of routines too often.
struct Counted {
  explicit Counted(int* count) : count(count) { ++*count; }
  Counted(const Counted& other) : count(other.count) { ++*count; }
  ~Counted() { --*count; }
  int* count;
};
struct Settings {
  Settings(std::string name, Counted part) : name(std::move(name)), part(part) {}
  std::string name;
  Counted part;
};

Routine Inner(Notes* notes, Settings settings, bool fails) {
  co_await NextFrame();
  notes->push_back(settings.name);
  if (fails) throw std::runtime_error("broken horn");
}

Routine Outer(Notes* notes, Counted counted) {
  co_await Inner(notes, {"a name too long to be held in place", counted}, false);
  co_await (notes->empty() ? NextFrame() : Seconds(0.01));
  auto secondTime = [counted, frames = 0]() mutable { return ++frames == 2; };
  co_await Until(secondTime);
  try {
    co_await Inner(notes, Settings{"second", Counted(counted)}, true);
  } catch (const std::runtime_error& error) {
    notes->push_back(error.what());
  }
  co_await Inner(notes, {"third", counted}, true);
}

Routine Record(Notes* notes, std::string name, Wait wait) {
  co_await wait;
  notes->push_back(name);
}

Routine Await(Notes* notes, std::string name, const RoutineHandle* awaited) {
  co_await NextFrame();
  co_await *awaited;
  notes->push_back(name);
}

}  // namespace

TEST(Routine, AwaitsOtherRoutinesAndFreesEverythingItHeld) {
  for (int frames = 0; frames < 12; ++frames) {
    int count = 0;
    Notes notes;
    {
      Frames app;
      auto routine = app.Start(Outer(&notes, Counted(&count)));
      for (int i = 0; i < frames; ++i) app.Run();
      if (frames % 2) app.runner.Stop(routine);
      if (frames < 11) continue;
      EXPECT_FALSE(routine);
      EXPECT_EQ(notes, (Notes{"a name too long to be held in place", "second", "broken horn", "third"}));
      ASSERT_EQ(app.log.Unexpected().size(), 1u);
      EXPECT_EQ(app.log.Lines()[0].text, "broken horn");
      EXPECT_EQ(app.log.Lines()[0].about, "siren");
    }
    EXPECT_EQ(count, 0) << "after " << frames << " frames";
  }
}

TEST(Routine, RunsInStartOrderAndResumesItsWaitersInTheSamePass) {
  Frames app;
  Notes notes;
  RoutineHandle slow;
  app.Start(Await(&notes, "first waiter", &slow));
  slow = app.Start(Record(&notes, "slow", Seconds(0.06)));
  app.Start(Record(&notes, "other", Seconds(0.06)));
  app.Start(Await(&notes, "second waiter", &slow));
  for (int i = 0; i < 3; ++i) app.Run();
  EXPECT_EQ(notes, (Notes{"slow", "first waiter", "second waiter", "other"}));
  app.Start(Await(&notes, "late waiter", &slow));
  app.Run();
  EXPECT_EQ(notes.back(), "late waiter");
}

TEST(Routine, StopsItselfAtItsNextWait) {
  Frames app;
  Notes notes;
  int owner = 0, alive = 0;
  auto body = [](Frames* app, Notes* notes, const int* owner, Counted counted) -> Routine {
    co_await NextFrame();
    app->runner.StopAll(owner);  // as when its object is deactivated or destroyed
    notes->push_back("still here");
    co_await Inner(notes, {"not reached", counted}, false);
    notes->push_back("not reached");
  };
  const RoutineHandle stopped = app.Start(body(&app, &notes, &owner, Counted(&alive)), &owner);
  app.Start(Await(&notes, "waiter", &stopped));
  app.during = [&] {
    if (app.phase != "late call") return;
    EXPECT_FALSE(stopped);
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(notes, Notes{"still here"});
  };
  app.Run();
  EXPECT_EQ(notes, (Notes{"still here", "waiter"}));  // resumed in the next pass after the stop
  app.runner.Stop(stopped);                           // harmless
}

TEST(Routine, ConditionMayStopItsRoutineOrThrow) {
  Frames app;
  Notes notes;
  RoutineHandle one;
  one = app.Start(Record(&notes, "not reached", Until([&] { return app.runner.Stop(one), true; })));
  RoutineHandle two =
      app.Start(Record(&notes, "not reached", Until([]() -> bool { throw std::runtime_error("odd"); })));
  app.Run();
  app.Run();
  EXPECT_TRUE(notes.empty());
  EXPECT_FALSE(one || two);
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "odd"));
  EXPECT_EQ(app.log.Lines().size(), 1u);
}

namespace {

static_assert(RoutineMayKeep<Ref<Component>> && !RoutineMayKeep<Component*>, "it may be gone after a wait");

class Guard : public Component {
 public:
  Routine Leave(bool forGood, Notes* notes) {
    const std::string name = "a name too long to be held in place";
    co_await NextFrame();
    forGood ? Destroy(GetObject()) : GetObject().SetActive(false);
    notes->push_back(name + ", still here");
    co_await EndOfFrame();
    notes->push_back(name + ", and later");
  }
};

}  // namespace

TEST(Routine, EndsWithItsObject) {
  for (bool forGood : {true, false}) {
    App app;
    Notes notes;
    Guard& guard = app.Objects().Create("guard").Add<Guard>();
    const RoutineHandle routine = guard.Start(guard.Leave(forGood, &notes));
    for (int i = 0; i < 3; ++i) app.Step(0.02);
    EXPECT_FALSE(routine);
    // Destruction stops routines at the end of the frame, deactivation at once.
    EXPECT_EQ(notes.size(), forGood ? 2u : 1u);
  }
}

namespace {

class Lift : public Component {
 public:
  // Routines whose local variables record their destruction.
  struct Rope {
    Rope(const char* name, Notes* notes) : name(name), notes(notes) {}
    ~Rope() { notes->push_back(name); }
    const char* name;
    Notes* notes;
  };
  Routine Ride(Notes* notes) {
    Rope rope("rope", notes);
    co_await Brake(notes);
  }
  Routine Brake(Notes* notes) {
    Rope brake("brake", notes);
    co_await Seconds(10);
  }
};

Routine RideAndLeave(Ref<Lift> lift, Notes* notes) {
  co_await lift->Ride(notes);
  notes->push_back("left");
  co_await NextFrame();
  notes->push_back("gone on");
}

}  // namespace

TEST(Routine, ContinuesWhenTheObjectOfAnAwaitedRoutineIsGone) {
  App app;
  Notes notes;
  Lift& lift = app.Objects().Create("lift").Add<Lift>();
  auto& other = app.Objects().Create("passenger").Add<Lift>();
  const RoutineHandle passenger = other.Start(RideAndLeave(lift, &notes));
  // Without a component as its owner.
  const RoutineHandle alone = app.routines.Start(lift.Brake(&notes), nullptr, "alone");
  app.Step(0.02);
  Destroy(lift.GetObject());
  for (int i = 0; i < 3; ++i) app.Step(0.02);
  EXPECT_EQ(notes, (Notes{"brake", "rope", "left", "brake", "gone on"}));
  EXPECT_FALSE(passenger || alone);
}

TEST(Routine, IsFreedBeforeItsCaller) {
  App app;
  Notes notes;
  Lift& lift = app.Objects().Create("lift").Add<Lift>();
  lift.Stop(lift.Start(lift.Ride(&notes)));
  EXPECT_EQ(notes, (Notes{"brake", "rope"}));
}

TEST(Routine, WaitsForTheNextSimulationAfterAContactCall) {
  App app;
  std::vector<int> steps;
  int step = 0;
  auto count = [](int* step, std::vector<int>* steps) -> Routine {
    co_await NextStep();
    steps->push_back(*step);
  };
  app.At(Phase::Simulation, [&] { ++step; });
  app.At(Phase::Contacts, [&] { app.routines.Start(count(&step, &steps), nullptr, "contact"); });
  app.Step(0.06);
  EXPECT_EQ(steps, (std::vector<int>{2, 3}));
}
