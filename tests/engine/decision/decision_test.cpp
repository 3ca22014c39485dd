#include "engine/decision/decision.h"

#include <map>

#include "engine/time/random.h"
#include "tests/support/app_test.h"

namespace {

TEST(Selector, PicksByKind) {
  using Kind = Selector::Kind;
  struct Case {
    Selector selector;
    std::vector<float> scores;
    std::vector<int> picked;  // all indices that can be picked
  };
  const Case cases[] = {
      {{}, {0.2f, 0.7f, 0.7f, 0.1f}, {1}},
      {{}, {0, -1, 0}, {-1}},
      {{}, {}, {-1}},
      {{.cutOff = 0.5f}, {0.4f, 0.3f}, {-1}},
      {{Kind::Tournament, 1}, {0.4f, 0, 0.9f, -2}, {0, 2}},
      {{Kind::Tournament, 30}, {0.4f, 0, 0.9f, 0.3f}, {2}},
      {{.kind = Kind::Weighted, .cutOff = 0.2f}, {0.1f, 5, 0, 2, -3}, {1, 3}},
      {{.kind = Kind::Weighted}, {0, 0}, {-1}},
  };
  Random random;
  for (const Case& one : cases) {
    std::map<int, int> picks;
    for (int i = 0; i < 100; ++i) ++picks[one.selector.Pick(one.scores, random)];
    std::vector<int> picked;
    for (auto& [index, times] : picks) picked.push_back(index);
    EXPECT_EQ(picked, one.picked) << "case " << &one - cases;
  }

  int first = 0;
  for (int i = 0; i < 3000; ++i) first += Selector{Kind::Weighted}.Pick(std::vector<float>{3, 0, 1}, random) == 0;
  EXPECT_NEAR(first, 2250, 100);
}

struct Enemy : DecisionContext {
  explicit Enemy(std::string name) : name(std::move(name)) {}
  std::string name;
};

PerApp<std::string> _story;

class Enemies : public ContextFactory {
 public:
  const std::vector<DecisionContext*>& AllContexts() override { return contexts; }
  Enemy near{"near"}, far{"far"};
  std::vector<DecisionContext*> contexts{&near, &far};
};

class Asks : public Consideration {
 public:
  static void Describe(Description& d) { FIELDS(d, Asks, near, far); }
  float MakeConsideration(DecisionContext& context) override {
    const std::string& name = static_cast<Enemy&>(context).name;
    *_story += GetObject().Name() + "?" + name + " ";
    if (near < 0) throw std::runtime_error("cannot tell");
    return name == "near" ? near : far;
  }
  float near = 0, far = 0;
};

class AsksOnce : public Asks {
 public:
  bool ComparesContexts() const override { return false; }
};

class Does : public Action {
 public:
  void Perform(DecisionContext& context) override {
    *_story += GetObject().Name() + "!" + static_cast<Enemy&>(context).name + " ";
  }
};

}  // namespace

REGISTER_TYPE(Enemies)
REGISTER_TYPE(Asks)
REGISTER_TYPE(AsksOnce)
REGISTER_TYPE(Does)

namespace {

class Brain : public AppTest {
 protected:
  SceneObject& MakeBrain(const std::string& trigger) {
    return MakeObject(R"({ "components": [{ "type": "Enemies" }, { "type": "DecisionComponent", "trigger": )" +
                      trigger +
                      R"( }], "children": [
        { "name": "a", "components": [{ "type": "Asks", "near": 0, "far": 0.5 }, { "type": "Asks", "near": 1, "far": 1 },
                                      { "type": "Does" }] },
        { "name": "b", "components": [{ "type": "Asks", "near": 0.4, "far": 0.8 }, { "type": "Does" },
                                      { "type": "Does" }] },
        { "name": "c", "components": [{ "type": "Asks", "near": -1 }, { "type": "Does" }] }] })");
  }
  App::Scope scope{app};
};

TEST_F(Brain, ScoresEverythingBeforeItActs) {
  SceneObject& brain = MakeBrain(R"({ "kind": "Enabled" })");
  Step(3);
  EXPECT_EQ(*_story, "a?near b?near c?near a?far a?far b?far c?far b!far b!far ");
  EXPECT_TRUE(app.log.Expect(Log::Level::Exception, "cannot tell"));

  *_story = "";
  brain.Find<Enemies>()->contexts.clear();
  brain.SetActive(false);
  brain.SetActive(true);
  Step();
  EXPECT_EQ(*_story, "");
}

TEST_F(Brain, EvaluatesContextFreeConsiderationsOnce) {
  MakeObject(
      R"({ "components": [{ "type": "Enemies" }, { "type": "DecisionComponent", "trigger": { "kind": "Enabled" } }],
    "children": [
      { "name": "a", "components": [{ "type": "Asks", "near": 1, "far": 1 }, { "type": "AsksOnce", "near": 0 }, { "type": "Does" }] },
      { "name": "b", "components": [{ "type": "Asks", "near": 0.4, "far": 0.8 }, { "type": "AsksOnce", "near": 0.5, "far": 0.5 },
                                    { "type": "Does" }] },
      { "name": "c", "components": [{ "type": "AsksOnce", "near": 0.3 }, { "type": "Does" }] }] })");
  Step();
  // It is evaluated once more for the picked context, so that it may store results there.
  EXPECT_EQ(*_story, "a?near b?near c?near b?near b?far b?far b!far ");
}

TEST_F(Brain, DecidesAtAnInterval) {
  MakeBrain(R"({ "kind": "Interval", "seconds": 0.5 })").At("c")->SetActive(false);
  Pass(2.1);
  int decisions = 0;
  for (size_t at = 0; (at = _story->find("b!far b!far", at)) != std::string::npos; ++at) ++decisions;
  EXPECT_EQ(decisions, 5);
}

TEST_F(Brain, TakesTurnsWithOthersOfItsBin) {
  std::vector<SceneObject*> brains;
  for (int i = 0; i < 5; ++i) {
    brains.push_back(&MakeBrain(R"({ "kind": "Sliced", "bin": "bots", "decisionsPerFrame": 2 })"));
    brains.back()->At("b")->SetName(std::to_string(i));
    brains.back()->At("c")->SetActive(false);
  }
  std::string order;
  for (int frame = 0; frame < 6; ++frame) {
    if (frame == 3) Destroy(brains[2]);
    *_story = "";
    Step();
    for (size_t at = 0; (at = _story->find("!far", at)) != std::string::npos; at += 9) order += (*_story)[at - 1];
    order += ' ';
  }
  EXPECT_EQ(order, "01 23 04 12 34 01 ");
}

}  // namespace
