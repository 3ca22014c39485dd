#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"

namespace {

struct IRam {
  virtual ~IRam() = default;
  virtual int Weight() const = 0;
};
class Bumper : public Component, public IRam {
 public:
  int Weight() const override { return weight; }
  int weight = 0;
};

class Search : public testing::Test {
 protected:
  // Creates an object with a bumper of that weight.
  SceneObject& Make(const char* name, SceneObject* parent, int weight) {
    SceneObject& object = world.Create(name, parent);
    object.SetTag("car");
    object.Add<Bumper>().weight = weight;
    return object;
  }
  static std::vector<int> Weights(const std::vector<IRam*>& found) {
    std::vector<int> weights;
    for (IRam* one : found) weights.push_back(one->Weight());
    return weights;
  }
  using Numbers = std::vector<int>;

  App app;
  World& world = app.Objects();
  Scene& first = world.AddScene("first", "", 0);
  Scene& second = world.AddScene("second", "", 1);
};

TEST_F(Search, IsDepthFirstAndSkipsInactiveObjects) {
  SceneObject& a = Make("a", nullptr, 1);
  SceneObject& b = Make("b", &a, 2);
  Make("b1", &b, 3);
  Make("c", &a, 4);
  a.Find<Bumper>()->SetEnabled(false);
  EXPECT_EQ(Weights(a.FindAllDown<IRam>()), (Numbers{1, 2, 3, 4}));
  b.SetActive(false);
  EXPECT_EQ(Weights(a.FindAllDown<IRam>()), (Numbers{1, 4}));
  EXPECT_EQ(Weights(a.FindAllDown<IRam>(SceneObject::Search::All)), (Numbers{1, 2, 3, 4}));
  EXPECT_EQ(b.FindDown<IRam>(), nullptr);
  EXPECT_EQ(b.FindUp<IRam>()->Weight(), 2);
  EXPECT_EQ(a.At("b/b1")->Name(), "b1");
  EXPECT_EQ(a.At("b/c"), nullptr);
}

TEST_F(Search, VisitsScenesInLoadingOrderThenPersistentObjects) {
  SceneObject& persistent = Make("a", nullptr, 1);
  MakePersistent(persistent);
  world.SetActiveScene(second);
  Make("b", nullptr, 2);
  SceneObject& hidden = Make("c", nullptr, 3);
  hidden.SetActive(false);
  world.MoveToScene(Make("d", nullptr, 4), &first);
  EXPECT_EQ(Weights(world.FindAll<IRam>()), (Numbers{4, 2, 1}));
  EXPECT_EQ(world.FindFirst<IRam>()->Weight(), 4);
  EXPECT_EQ(world.FindAllTagged("car").size(), 3u);
  EXPECT_EQ(world.FindTagged("car")->Name(), "d");
  EXPECT_EQ(world.FindNamed("c"), nullptr);
  EXPECT_EQ(world.FindNamed("a"), &persistent);

  world.RemoveScene(second);
  EXPECT_EQ(Weights(world.FindAll<IRam>()), (Numbers{4, 1}));
  EXPECT_EQ(persistent.GetScene(), nullptr);
}

}  // namespace
