#include "engine/navigation/navigation.h"

#include <gtest/gtest.h>

#include "engine/navigation/navigation_mesh.h"
#include "engine/navigation/navigation_obstacle.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"

namespace {

// A floor of 40 x 40 m with a wall from its left edge to 5 m before the right one, a ramp to a gallery, and an
// unreachable island.
class Ways : public testing::Test {
 protected:
  Ways() {
    AddBox({0, -0.5f, 0}, {40, 1, 40});
    AddBox({-2.5f, 1, 0}, {35, 2, 1});
    AddBox({40, -0.5f, 0}, {20, 1, 20});
    AddBox({-15, 1.5f, -17}, {10, 3, 6});
    ConvexCollider& ramp = app.Objects().Create("ramp").Add<ConvexCollider>();
    ramp.SetPoints({{-10, 0, -14}, {-10, 0, -20}, {-10, 3, -14}, {-10, 3, -20}, {0, 0, -14}, {0, 0, -20}});
    // None of these belongs to the static ground.
    AddBox({17.5f, 1, 0}, {5, 2, 5}).SetTrigger(true);
    AddBox({17.5f, 1, 0}, {5, 2, 5}).GetObject().Add<RigidBody>();
    AddBox({17.5f, 1, 0}, {5, 2, 5}).GetObject().SetLayer(app.Part<Physics>().GetLayers().Number("Hoverable"));
  }
  BoxCollider& AddBox(const Vector3& centre, const Vector3& size) {
    SceneObject& object = app.Objects().Create("box");
    object.GetTransform().SetPosition(centre);
    BoxCollider& box = object.Add<BoxCollider>();
    box.SetBox({0, 0, 0}, size);
    return box;
  }
  NavigationMesh& Build() { return app.Objects().Create("navigation").Add<NavigationMesh>(); }
  void ExpectPoint(const std::optional<Vector3>& point, const Vector3& expected) {
    ASSERT_TRUE(point);
    EXPECT_LT(Distance(*point, expected), 0.3f) << point->x << ", " << point->y << ", " << point->z;
  }

  App app;
  Navigation& navigation = app.Part<Navigation>();
};

TEST_F(Ways, NearestPoints) {
  EXPECT_FALSE(navigation.Nearest({0, 0, 5}, 5)) << "no mesh yet";
  NavigationMesh& mesh = Build();
  ExpectPoint(navigation.Nearest({3, 5, 7}, 5.2f), {3, 0, 7});
  EXPECT_FALSE(navigation.Nearest({3, 5, 7}, 4.8f));
  EXPECT_FALSE(navigation.Nearest({24, 0, 24}, 5)) << "near enough along each axis, but not as the crow flies";
  ExpectPoint(navigation.Nearest({3, 0.1f, 1}, 5), {3, 0, 1.5f});     // beside the wall, a radius away from it
  ExpectPoint(navigation.Nearest({3, -1, 0.2f}, 5), {3, 0, 1.5f});    // not below it
  ExpectPoint(navigation.Nearest({-15, 4, -17}, 5), {-15, 3, -17});   // on the gallery
  ExpectPoint(navigation.Nearest({-5, 2, -17}, 5), {-5, 1.5f, -17});  // half way up the ramp
  EXPECT_FALSE(navigation.Nearest({-15, 0, -17}, 1)) << "inside the gallery";

  AddBox({100, -0.5f, 0}, {20, 1, 20});
  EXPECT_FALSE(navigation.Nearest({100, 0, 0}, 5));
  NavigationMesh& later = Build();
  EXPECT_TRUE(navigation.Nearest({100, 0, 0}, 5)) << "the one built last counts";
  Destroy(later.GetObject());
  app.Step(0);
  EXPECT_FALSE(navigation.Nearest({100, 0, 0}, 5));
  Destroy(mesh.GetObject());
  app.Step(0);
  EXPECT_FALSE(navigation.Nearest({3, 0, 7}, 5));
}

TEST_F(Ways, GroundBelowAPlace) {
  Vector3 place{3, 0.3f, 7};
  EXPECT_FALSE(navigation.IsGround(place, 0.7f)) << "no mesh yet";
  Build();
  // On open ground, beside the wall, above the ground, on the gallery, inside it, and beyond all edges.
  const struct {
    Vector3 place;
    float margin;
    std::optional<float> height;
  } cases[] = {{{3, 0.3f, 7}, 0.1f, 0},   {{3, -0.3f, 7}, 0.1f, 0},     {{3, 0, 1.2f}, 0.9f, 0},
               {{3, 0, 0.3f}, 0.3f, {}},  {{3, 1.5f, 7}, 0.7f, {}},     {{-15, 3.2f, -17}, 0.1f, 3},
               {{-15, 1.5f, -17}, 1, {}}, {{-5, 1.2f, -17}, 0.1f, 1.5}, {{-500, 0, 0}, 1, {}},
               {{500, 0, 500}, 1, {}}};
  for (const auto& one : cases) {
    place = one.place;
    ASSERT_EQ(navigation.IsGround(place, one.margin), one.height.has_value()) << "case " << &one - cases;
    EXPECT_NEAR(place.y, one.height.value_or(place.y), 0.3f) << "case " << &one - cases;
  }
}

TEST_F(Ways, Paths) {
  Build();
  NavPath path;
  Vector3 corners[50];
  const auto walk = [&] {
    float length = 0;
    for (int i = 1; i < path.Corners(corners); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
  };

  navigation.FindPath({-10, 2, 5}, {-10, 0, -5}, AllAreas, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Complete);
  ASSERT_GE(path.Corners(corners), 3);
  ExpectPoint(corners[0], {-10, 0, 5});
  ExpectPoint(corners[path.Corners(corners) - 1], {-10, 0, -5});
  EXPECT_NEAR(walk(), 2 * std::hypot(26.0f, 3.5f) + 3, 1.5f) << "round the end of the wall";
  EXPECT_EQ(path.Corners(std::span(corners, 2)), 2);

  navigation.FindPath({10, 0, -10}, {-15, 3, -17}, AllAreas, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Complete) << "up the ramp";

  navigation.FindPath({-10, 0, 15}, {40, 0, 0}, AllAreas, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Partial);
  ExpectPoint(corners[path.Corners(corners) - 1], {19, 0, 0});

  navigation.FindPath({0, 11, 15}, {10, 0, 0}, AllAreas, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Invalid);
  EXPECT_EQ(path.Corners(corners), 0);
}

TEST_F(Ways, PathsAvoidExcludedAreas) {
  SceneObject& object = app.Objects().CreateHeld("navigation", nullptr, nullptr);
  auto& mesh = static_cast<NavigationMesh&>(app.Objects().AddHeld(object, TypeOf<NavigationMesh>()));
  struct Reader : FieldReader {
    SceneObject* FindObject(std::string_view) override { return nullptr; }
    Asset* FindAsset(std::string_view) override { return nullptr; }
    void Report(const std::string& message) override { ADD_FAILURE() << message; }
  } reader;
  Table gap;
  gap.Set("name", "Gap");
  gap.Set("centre", Vector3{17.5f, 0, 0});
  gap.Set("size", Vector3{6, 2, 6});
  TypeOf<NavigationMesh>().description.FindField("areas")->Read(&mesh, Value::Array{Value(gap)}, reader);
  app.Objects().Awaken({&object});

  const AreaMask bit = mesh.AreaBit("Gap");
  EXPECT_NE(bit, 0u);
  EXPECT_EQ(navigation.AreaBit("Gap"), bit);
  EXPECT_EQ(mesh.AreaBit("Nowhere"), 0u);
  EXPECT_TRUE(navigation.Nearest({17.5f, 0, 0}, 1, bit));
  EXPECT_FALSE(navigation.Nearest({17.5f, 0, 0}, 1, AllAreas & ~bit));
  NavPath path;
  navigation.FindPath({0, 0, 5}, {0, 0, -5}, AllAreas, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Complete);
  navigation.FindPath({0, 0, 5}, {0, 0, -5}, AllAreas & ~bit, path);
  EXPECT_EQ(path.GetState(), NavPath::State::Partial);
}

TEST_F(Ways, ObstaclesBlockTheGroundWhileEnabled) {
  SceneObject& deck = app.Objects().Create("deck that is gone");
  deck.GetTransform().SetPose({17.5f, 0, 0}, Quaternion::AngleAxis(90, Vector3::Up));
  deck.GetTransform().SetLocalScale({1, 2, 5});
  deck.Add<NavigationObstacle>();
  deck.SetActive(false);
  Build();
  NavPath path;
  const auto wayRound = [&] {
    navigation.FindPath({0, 0, 5}, {0, 0, -5}, AllAreas, path);
    return path.GetState();
  };
  EXPECT_EQ(wayRound(), NavPath::State::Complete);
  deck.SetActive(true);
  EXPECT_EQ(wayRound(), NavPath::State::Partial);
  EXPECT_FALSE(navigation.Nearest({17.5f, 0, 0}, 1));
  Vector3 below{17.5f, 0, 0};
  EXPECT_FALSE(navigation.IsGround(below, 0.7f));
  deck.SetActive(false);
  EXPECT_TRUE(navigation.IsGround(below, 0.7f));
  EXPECT_EQ(wayRound(), NavPath::State::Complete);
}

}  // namespace
