// Arrows at the edge of the screen, and warnings.
#include "game/hud/indicator_grid.h"

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "game/effects/camera_tracker.h"
#include "game/effects/particle_library.h"
#include "game/effects/score_indicator.h"
#include "game/hud/arrow_obstacle.h"
#include "game/match/game_manager.h"
#include "tests/game/vehicles/cars.h"
#include "tests/support/app_test.h"

namespace {

class Arrows : public AppTest {
 protected:
  Arrows() {
    App::Scope scope(app);
    Instantiate(*app.Part<Assets>().Load<Template>("templates/screens/views"));
    MakePlain(app);
    ParticleLibrary::Init();
    player = &SpawnCar(app, "chuck", {}, 0, VehicleController::Player);
    grid = std::make_unique<IndicatorGrid>(*GameManager::Instance());
  }
  void Drive(double seconds, const std::function<void()>& afterFrame) {
    for (double left = seconds; left > 0; left -= 1.0 / 60) {
      Step();
      App::Scope scope(app);
      grid->OnLateFrame();
      afterFrame();
    }
  }
  static ScoreIndicator& Of(Car& car) { return *car.Implementation().ScoreIndicator(); }

  Car* player = nullptr;
  std::unique_ptr<IndicatorGrid> grid;
};

}  // namespace

TEST_F(Arrows, MakeRoomForEachOther) {
  std::vector<Car*> others;
  for (float way : {200, 210, 220}) {  // all leave the screen at the same place
    others.push_back(&SpawnCar(app, "chuck", {way, 0, way}, 0, VehicleController::AI));
  }
  Drive(1.5, [] {});
  for (Car* car : others) {
    const float up = app.Part<Graphics>().MainCamera()->WorldToViewport(Of(*car).GetTransform().Position()).y;
    EXPECT_LT(up, 0.97f);
    for (Car* other : others) {
      const float apart = Distance(Of(*car).GetTransform().Position(), Of(*other).GetTransform().Position());
      EXPECT_TRUE(car == other || apart > 1) << apart;
    }
  }
}

TEST_F(Arrows, KeepClearOfButtons) {
  App::Scope scope(app);
  MakeObject(
      R"({ "position": [0, 500, 0], "components": [{ "type": "RectTransform" }, { "type": "Canvas", "camera": "eye" }],
      "children": [{ "name": "eye", "components": [{ "type": "Camera" }] },
                   { "name": "button", "components": [{ "type": "ArrowObstacle" }, { "type": "RectTransform",
                       "anchorMin": [1, 0], "anchorMax": [1, 0], "pivot": [1, 0], "sizeDelta": [160, 320] }] }] })");
  Step();
  const Vector3 hidden[] = {{0.95f, 0.4f, 5}, {0.95f, 0.05f, 5}, {0.88f, 0.05f, 5}};
  for (const Vector3& place : hidden) {
    const Vector3 seen = ArrowObstacle::StopBefore(place);
    EXPECT_TRUE(seen.x < 0.85f || seen.y > 0.5f) << seen.x << " " << seen.y;
    EXPECT_NEAR((seen.x - 0.5f) * (place.y - 0.5f), (place.x - 0.5f) * (seen.y - 0.5f), 0.001f) << "points elsewhere";
  }
  for (const Vector3& free : {Vector3{0.05f, 0.05f, 5}, {0.95f, 0.9f, 5}}) {
    EXPECT_EQ(ArrowObstacle::StopBefore(free), free);
  }
}

TEST_F(Arrows, LeaveRoomForTheMostImportantNames) {
  Car& other = SpawnCar(app, "chuck", {10, 0, 10}, 0, VehicleController::AI);
  Car& leader = SpawnCar(app, "chuck", {16, 0, 4}, 0, VehicleController::AI);
  Car& distant = SpawnCar(app, "chuck", {-12, 0, 16}, 0, VehicleController::AI);
  for (Car* car : {&other, &leader, &distant}) {
    App::Scope scope(app);
    car->Implementation().ScoreIndicator()->SetUserName("Honk Honk");
  }
  Drive(0.1, [&] { Of(leader).Crown()->SetActive(true); });
  EXPECT_TRUE(Of(leader).ShowsName());
  EXPECT_FALSE(Of(other).ShowsName());
  EXPECT_TRUE(Of(distant).ShowsName());
}

TEST_F(Arrows, WarnOfCarsAboutToHitThePlayer) {
  Camera& camera = *app.Part<Graphics>().MainCamera();
  camera.GetObject().Find<CameraTracker>()->SetEnabled(false);
  camera.size = 13;  // as in a match
  Car& rammer = SpawnCar(app, "chuck", {0, 0, 16}, 180, VehicleController::AI);
  Car& other = SpawnCar(app, "chuck", {0, 0, -16}, 180, VehicleController::AI);
  const auto isWarning = [](Car& car) { return Of(car).GetObject().At("view/danger")->IsActive(); };
  bool hasWarned = false, hasPointed = false;
  Drive(1, [&] {
    hasWarned |= isWarning(rammer);
    EXPECT_FALSE(isWarning(other));
    hasPointed |= Of(*player).GetObject().At("view/threat")->IsActive();
  });
  EXPECT_TRUE(hasWarned && hasPointed);
}

TEST_F(Arrows, ShowWhichCarDestroyedThePlayer) {
  Car& killer = SpawnCar(app, "chuck", {0, 0, 16}, 0, VehicleController::AI);
  Car& other = SpawnCar(app, "chuck", {0, 0, -16}, 180, VehicleController::AI);
  const auto isAccused = [](Car& car) { return Of(car).GetObject().At("view/skull")->IsActive(); };
  player->AddLife(-player->Health(), killer.ViewID(), DamageContext::PowerUp, false, PowerupType::Turret, true);
  Drive(0.1, [] {});
  EXPECT_TRUE(isAccused(killer));
  EXPECT_FALSE(isAccused(other));
}
