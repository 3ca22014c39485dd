/*
 * Builds a networked match for tests: the constructor puts one scene together as JSON text, and
 * Join adds an app per player, connects it and waits for its car. Each app has its own world and
 * its own copies of the cars, so lookups name the app to search. Code that reaches the game
 * through Instance() first opens an App::Scope for that app.
 */
#include "tests/game/arena/trial_match.h"

#include "engine/content/template.h"
#include "engine/network/relay_client.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/time/tween.h"
#include "game/core/frame_task_runner.h"
#include "game/match/game_manager.h"
#include "game/match/io_style_room.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/vehicle_controller.h"
#include "game/vehicles/vehicle_shared_settings.h"

namespace {

const std::string Start = R"([{ "name": "start", "tag": "playerspawn", "position": [0, 0, -90] },)";
const std::string Ground = R"({ "name": "ground", "components": [
    { "type": "BoxCollider", "centre": [0, -0.5, 0], "size": [400, 1, 400] }] },)";

// A player who never moves.
class Waits : public AbstractVehicleController, public IPlayerCar {
 public:
  explicit Waits(Car& car) : AbstractVehicleController(car) { _userName = car.VehicleName; }
  void SteerCar() override { Vehicle().SetKillForwardForce(true); }
};

}  // namespace

// Start brings the opening bracket and ends in a comma, so the first character of pieces is cut
// off: "[{barrel}]" becomes "[{start}, {ground}, {barrel}]". Pieces must therefore begin with the
// bracket itself and hold at least one object.
TrialMatch::TrialMatch(const std::string& pieces, bool hasGround)
    : content({{"scenes/castle/castle-gameplay.json", Start + (hasGround ? Ground : "") + pieces.substr(1)}},
              ContentFolder::Base::Game),
      peers({.line = {.delay = 0.05}}) {}

Car& TrialMatch::Join(const Vector3& position, const std::string& vehicle) {
  App::Options options = content.Options();
  options.scene = "castle-gameplay";
  App& app = peers.Add(options);
  App::Scope scope(app);
  PlayerPersistentState::Load().selectedVehicle = vehicle;
  for (const char* part : {"templates/screens/views", "templates/game"}) {
    Instantiate(*app.Part<Assets>().Load<Template>(part));
  }
  peers.Step();
  GameManager& manager = *GameManager::Instance();
  app.Part<Tweens>().Kill(manager.UI());  // nobody presses Play
  VehicleSharedSettings::Instance()->spawnInvincibilityTime = 0;
  manager.ConnectToNetworkServer();
  dynamic_cast<IOStyleRoom&>(manager.CurrentGameRoom()).TryJoinRoom(true);
  if (!peers.Until([&] { return manager.CurrentPlayerCar() != nullptr; })) throw std::runtime_error("nobody came");

  Destroy(app.Objects().FindTagged("playerspawn"));  // so that no bots come
  Car& car = *manager.CurrentPlayerCar();
  // Replaced before the move, so that no other controller steers the car away from its position.
  car.SetImplementation(std::make_unique<Waits>(car));
  car.GetTransform().SetPosition(position);
  peers.Pass(0.2);
  return car;
}

Car* TrialMatch::CopyOf(const Car& car, App& app) {
  App::Scope scope(app);
  return GameManager::Instance()->FindCar(car.ViewID());
}

SceneObject& TrialMatch::Object(App& app, const std::string& path) {
  // Without a slash, find gives npos, which is cut to the length: "barrel" yields the root
  // "barrel" and an empty rest, "land/box" yields "land" and "box".
  const size_t end = std::min(path.find('/'), path.size());
  for (SceneObject* root : app.Objects().AllRoots()) {
    if (root->Name() == path.substr(0, end)) return *root->At(path.substr(std::min(end + 1, path.size())));
  }
  throw std::out_of_range("the level has no " + path);
}
