#include "tests/game/vehicles/cars.h"

#include "engine/network/relay_client.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/vehicles/car_spawn_data.h"
#include "tests/support/peers.h"

void MakePlain(App& app) {
  App::Scope scope(app);
  SceneObject::Create("menu").Add<UIMainMenuBinding>();
  // Keeps the list of cars, but starts no match.
  SceneObject::Create("manager").Add<GameManager>().SetEnabled(false);
  SceneObject::Create("ground").Add<BoxCollider>().SetBox({0, -0.5f, 0}, {1000, 1, 1000});
  auto& client = app.Part<RelayClient>();
  if (client.Room()) return;
  client.SetOffline(true);
  client.Create("plain");
  app.Step(0);
}

App& AddToPlain(Peers& peers) {
  App& app = peers.AddTo("plain");
  MakePlain(app);
  return app;
}

Car& SpawnCar(App& app, const std::string& vehicle, const Vector3& position, float yaw, VehicleController driver,
              int prestige) {
  App::Scope scope(app);
  auto& client = app.Part<RelayClient>();
  const int64_t info = int64_t{prestige} << 16 | static_cast<int64_t>(driver) << 24 | 255LL << 40;  // no private match
  const Quaternion rotation = Quaternion::FromEuler({0, yaw, 0});
  return *client
              .CreateOwned(vehicle, position, rotation,
                           CarSpawnData{.info = info, .nickName = client.LocalPlayer().NickName()}.Packed())
              ->Find<Car>();
}

TestDriver& Drive(Car& car, TestDriver::Steering steering) {
  App::Scope scope(car.GetApp());
  car.SetImplementation(std::make_unique<TestDriver>(car, std::move(steering)));
  return dynamic_cast<TestDriver&>(car.Implementation());
}
