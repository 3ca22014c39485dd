// Helpers that query the scene.
#include "game/core/space_utils.h"

#include "engine/navigation/navigation_mesh.h"
#include "engine/object/record_text.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "game/core/line_renderer_line.h"

namespace {

class Surroundings : public testing::Test {
 protected:
  Surroundings() {
    BoxCollider& floor = SceneObject::Create("floor").Add<BoxCollider>();
    // The box is centred half a metre down and one metre high, so its top is at y = 0. It reaches
    // 20 m from the origin in x and z.
    floor.SetBox({0, -0.5f, 0}, {40, 1, 40});
  }
  App app;
};

}  // namespace

TEST_F(Surroundings, GroundIsFoundBelow) {
  BoxCollider& water = SceneObject::Create("water").Add<BoxCollider>();
  // The water fills the heights 1.5 to 2.5, right in the way, but as a trigger it must not count
  // as ground.
  water.SetBox({0, 2, 0}, {40, 1, 40});
  water.SetTrigger(true);
  Vector3 ground;
  EXPECT_TRUE(PhysicsUtility::GetGroundPosition({3, 20, 4}, {0, 1, 0}, ground));
  // The second argument is added to the point that was hit: the floor at (3, 0, 4) plus (0, 1, 0).
  EXPECT_LT(Distance(ground, {3, 1, 4}), 0.01f);
  EXPECT_FALSE(PhysicsUtility::GetGroundPosition({3, 31, 4}, {0, 1, 0}, ground));
  // A miss overwrites the result with zero instead of leaving the earlier hit in it.
  EXPECT_EQ(ground, Vector3::Zero);
}

TEST_F(Surroundings, PointsStayOnTheNavigationMesh) {
  SceneObject::Create("navigation").Add<NavigationMesh>();
  app.Step(0.02);
  Vector3 closest;
  EXPECT_TRUE(NavMeshUtils::GetClosestPoint({5, 0.5f, 5}, closest, 2));
  EXPECT_LT(Distance(closest, {5, 0, 5}), 0.3f);
  EXPECT_FALSE(NavMeshUtils::GetClosestPoint({50, 0, 5}, closest, 2));
  // The edge is 30 m away and the search radius only 2, so the point asked for comes back
  // unchanged, unlike the zero that a failed ground search gives.
  EXPECT_EQ(closest, (Vector3{50, 0, 5}));
  // From this corner many targets within 20 m lie off the floor, so the result has to be brought
  // back onto the mesh. A start that is itself off the mesh is returned as it is.
  const Vector3 end = NavMeshUtils::FindRandomPoint({18, 0, 18}, 20, 3);
  EXPECT_GT(Distance(end, {18, 0, 18}), 1);
  EXPECT_TRUE(std::abs(end.x) < 20 && std::abs(end.z) < 20);
  EXPECT_EQ(NavMeshUtils::FindRandomPoint({80, 0, 0}, 5, 3), (Vector3{80, 0, 0}));
}

TEST_F(Surroundings, CamerasKnowWhatTheySee) {
  Camera& camera = SceneObject::Create("camera").Add<Camera>();  // half its view is 15 m high
  camera.mask = LayerMask::Of(3);
  SceneObject& thing = SceneObject::Create("thing");
  // At 16 the thing is 1 m beyond the edge of a view 30 m high, which a border of 0.1 makes up
  // for.
  for (auto [height, border, isSeen] : {std::tuple{14.0f, 0.0f, true}, {16.0f, 0.0f, false}, {16.0f, 0.1f, true}}) {
    thing.GetTransform().SetPosition({0, height, -5});  // behind the camera, which does not matter
    EXPECT_EQ(Utils::OnScreen(&camera, &thing.GetTransform(), border), isSeen) << height;
  }
  EXPECT_FALSE(Utils::OnScreen(nullptr, &thing.GetTransform(), 0));
  EXPECT_EQ(Utils::GetCameraForLayer(3), &camera);
  EXPECT_EQ(Utils::GetCameraForLayer(4), nullptr);
}

TEST_F(Surroundings, LinesStopBeforeTheirEnd) {
  SceneObject& object = SceneObject::Create("line");
  auto& renderer = object.Add<LineRenderer>();
  auto& line = object.Add<LineRendererLine>();
  EXPECT_TRUE(RecordFromText(line.Type().description, static_cast<Component*>(&line), R"({"_distanceFromEnd": 2})"));
  line.SetPositions({0, 0, 0}, {0, 0, 8});
  ASSERT_EQ(renderer.Points().size(), 2u);
  EXPECT_EQ(renderer.Points()[0], Vector3::Zero);
  // The line is 8 long and ends 2 early, so its last point is at 6.
  EXPECT_EQ(renderer.Points()[1], (Vector3{0, 0, 6}));
}
