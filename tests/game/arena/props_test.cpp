// Breakable props, and the surfaces that cars drive on.
#include "engine/physics/rigid_body.h"
#include "game/arena/props/scene_rigidbody.h"
#include "game/effects/terrain_layer.h"
#include "tests/game/vehicles/cars.h"
#include "tests/support/app_test.h"

namespace {

class Props : public AppTest {
 protected:
  explicit Props(const Files& added = {}) : AppTest(added) { MakePlain(app); }
  Car& Pass(const Vector3& place) {
    Car& car = SpawnCar(app, "chuck", place - Vector3::Forward * 10);
    Drive(car);
    AppTest::Pass(1.5);
    return car;
  }
};

class Grounds : public Props {
 protected:
  // Left half red, right half clear.
  Grounds()
      : Props({{"halves.json", R"({ "type": "Pattern", "resolution": 16, "ground": "#FF0000FF", "marks": [
            { "position": [0.75, 0.5], "size": [0.5, 1], "colour": "#00000000" }] })"}}) {}
};

}  // namespace

TEST_F(Props, BreakAndComeBackWhole) {
  SceneObject& wall = MakeObject(R"({ "layer": "Prop", "position": [0, 0, 10], "components": [
      { "type": "BoxCollider", "centre": [0, 1, 0], "size": [4, 2, 1] },
      { "type": "SceneRigidbody", "_lifeTime": 3, "_restorePositionTimer": 1 }],
    "children": [
      { "name": "left", "layer": "Prop", "position": [-1, 0.6, 0], "components": [{ "type": "RigidBody" }, { "type": "BoxCollider" }] },
      { "name": "right", "layer": "Prop", "position": [1, 0.6, 0], "components": [{ "type": "RigidBody" }, { "type": "BoxCollider" }] }] })");
  auto& prop = *wall.Find<SceneRigidbody>();
  const Transform& left = wall.At("left")->GetTransform();
  AppTest::Pass(1);
  EXPECT_EQ(left.LocalPosition(), Vector3(-1, 0.6f, 0));
  Pass(wall.GetTransform().Position());
  EXPECT_TRUE(prop.Hit());
  EXPECT_GT(Distance(left.LocalPosition(), {-1, 0.6f, 0}), 1);
  AppTest::Pass(3);
  EXPECT_FALSE(wall.IsActive());
  AppTest::Pass(2.5);
  EXPECT_TRUE(wall.IsActive());
  EXPECT_FALSE(prop.Hit());
  EXPECT_EQ(left.LocalPosition(), Vector3(-1, 0.6f, 0));
  EXPECT_EQ(left.LocalScale(), Vector3::One);
}

TEST_F(Props, PopUpAgain) {
  SceneObject& bush = MakeObject(R"({ "layer": "Zone", "position": [0, 0, 10], "scale": [2, 2, 2], "components": [
      { "type": "SphereCollider", "trigger": true }, { "type": "DestructableObject", "_popBackTime": 2 }] })");
  Pass(bush.GetTransform().Position());
  EXPECT_FALSE(bush.IsActive());
  AppTest::Pass(1.5);
  EXPECT_TRUE(bush.IsActive());
  EXPECT_LT(bush.GetTransform().LocalScale().x, 2);
  AppTest::Pass(1.5);
  EXPECT_EQ(bush.GetTransform().LocalScale(), 2 * Vector3::One);
  Pass(bush.GetTransform().Position());
  EXPECT_FALSE(bush.IsActive());
}

TEST_F(Grounds, ReportTheirSurfaces) {
  EXPECT_TRUE(TerrainLayer::GetWeights({}).empty());
  MakeObject(R"({ "position": [100, 0, 0], "scale": [80, 1, 80], "components": [
      { "type": "TerrainLayer", "_splatMap": "halves", "readResolution": 2, "_surfaceRed": "dirt", "_surfaceAlpha": "water" }] })");
  const struct { float x, red, clear; } places[] = {{70, 1, 0}, {20, 1, 0}, {130, -1, 1}, {95, 0, 0.5f}};
  for (const auto& place : places) {
    const auto weights = TerrainLayer::GetWeights({place.x, 5, 0});
    EXPECT_EQ(weights[0].surface, AudioTypes::Surface::dirt);
    EXPECT_NEAR(weights[0].weight, place.red, 0.01f) << place.x;
    EXPECT_EQ(weights[3].surface, AudioTypes::Surface::water);
    EXPECT_NEAR(weights[3].weight, place.clear, 0.01f) << place.x;
  }
}
