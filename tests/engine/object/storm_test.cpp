// Stress test: components change everything around them at random, inside every call that they get. The order of their
// calls must still be correct, and the same run must give the same result. Most useful with the sanitizers.
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/time/tween.h"

namespace {

class Imp;
PerApp<std::vector<Ref<Imp>>> imps;
PerApp<std::string> story;
PerApp<int> depth(0);

class Imp : public Component {
 public:
  void OnCreate() override { Enter("create", State::New, State::Off); }
  void OnEnable() override { Enter("enable", State::Off, State::On); }
  void OnStart() override {
    EXPECT_FALSE(std::exchange(_started, true)) << Trace();
    Enter("start", State::On, State::On);
  }
  void OnStep() override { EnterStarted("step"); }
  void OnFrame() override { EnterStarted("frame"); }
  void OnLateFrame() override { EnterStarted("late"); }
  void OnDisable() override { Enter("disable", State::On, State::Off); }
  void OnDestroy() override { Enter("destroy", State::Off, State::Dead); }
  void OnChildrenChanged() override { Enter("children", State::On, State::On); }
  void OnQuit() override { Enter("quit", State::On, State::On); }

  Routine Wander(int times) {
    const Ref<Imp> self = this;
    while (times-- > 0) {
      const int wait = GetApp().random.Range(0, 4);
      co_await (wait == 0 ? NextFrame() : wait == 1 ? NextStep() : wait == 2 ? EndOfFrame() : Seconds(0.03));
      EXPECT_TRUE(self && GetObject().IsActiveInScene()) << Trace();
      Act("wander");
    }
  }

 private:
  enum class State { New, Off, On, Dead };

  void Enter(const char* call, State expected, State next) {
    EXPECT_EQ(_state, expected) << call << " of " << GetObject().Name() << Trace();
    _state = next;
    Act(call);
  }
  void EnterStarted(const char* call) {
    EXPECT_TRUE(_started && IsActiveAndEnabled()) << call << " of " << GetObject().Name() << Trace();
    Enter(call, State::On, State::On);
  }
  static std::string Trace() { return " after " + story->substr(story->size() > 600 ? story->size() - 600 : 0); }

  void Act(const std::string& call);

  State _state = State::New;
  bool _started = false;
};

Imp* Any(App& app) {
  std::erase(*imps, nullptr);
  return imps->empty() ? nullptr : (*imps)[app.random.Range(0, static_cast<int>(imps->size()))].Get();
}

void Make(App& app, SceneObject* parent) {
  World& world = app.Objects();
  SceneObject& root = world.CreateHeld("imp" + std::to_string(world.NewInstanceId()), parent, world.ActiveScene());
  for (int i = app.random.Range(1, 4); i > 0; --i) {
    SceneObject& object = i == 1 ? root : world.CreateHeld(root.Name() + "." + std::to_string(i), &root, nullptr);
    imps->push_back(static_cast<Imp&>(world.AddHeld(object, TypeOf<Imp>())));
    if (app.random.Range(0, 4) == 0) object.SetActive(false);
  }
  world.Awaken({&root});
}

void Imp::Act(const std::string& call) {
  App& app = GetApp();
  *story += GetObject().Name() + '.' + call + ' ';
  if (*depth > 6 || app.random.Range(0, 3) > 0) return;
  ++*depth;
  Imp* other = Any(app);
  SceneObject& object = other ? other->GetObject() : GetObject();
  const int action = app.random.Range(0, 14);
  *story += '[' + std::to_string(action) + ' ' + object.Name() + ' ';
  switch (action) {
    case 0:
      if (imps->size() < 60) Make(app, app.random.Range(0, 2) ? &object : nullptr);
      break;
    case 1:
      if (imps->size() < 60) imps->push_back(object.Add<Imp>());
      break;
    case 2:
      Destroy(object);
      break;
    case 3:
    case 4:
      object.SetActive(!object.IsActive());
      break;
    case 5:
      if (other) other->SetEnabled(!other->IsEnabled());
      break;
    case 6:
      if (Imp* parent = Any(app); parent && parent->GetObject().Root().InstanceId() != object.Root().InstanceId()) {
        object.SetParent(&parent->GetObject(), app.random.Range(0, 2));
      }
      break;
    case 7:
      object.SetParent(nullptr);
      break;
    case 8:
      if (object.IsActiveInScene() && other) other->Start(other->Wander(5));
      break;
    case 9:
      if (other) other->StopAll();
      break;
    case 10:
      if (app.random.Range(0, 10) == 0) {
        World& world = app.Objects();
        if (Scene* scene = object.GetScene()) world.RemoveScene(*scene);
        world.SetActiveScene(world.AddScene("scene", "", 0));
      }
      break;
    case 11:
      object.SetFirstSibling();
      break;
    case 12:
      app.Part<Tweens>().Move(object.GetTransform(), {1, 2, 3}, 0.1f).OnComplete(this, [this] { Act("tween"); });
      break;
    default:
      if (!object.Parent()) MakePersistent(object);
  }
  *story += "] ";
  --*depth;
}

std::string StoryOf(int seed) {
  App app({.seed = static_cast<uint64_t>(seed)});
  app.Objects().AddScene("first", "", 0);
  for (int frame = 0; frame < 60; ++frame) {
    if (imps->size() < 30) Make(app, nullptr);
    app.Step(0.03);
  }
  app.Quit();
  app.Step(0.03);
  EXPECT_TRUE(app.Objects().AllRoots().empty());
  return *story;
}

TEST(Storm, KeepsTheOrderOfCallsAndIsDeterministic) {
  for (int seed = 0; seed < 100 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    const std::string first = StoryOf(seed);
    EXPECT_GT(first.size(), 1000u);
    EXPECT_TRUE(first == StoryOf(seed));
  }
}

}  // namespace
