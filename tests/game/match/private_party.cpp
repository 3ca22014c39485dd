#include "tests/game/match/private_party.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/device/device.h"
#include "engine/network/relay_client.h"
#include "engine/object/world.h"
#include "engine/time/tween.h"
#include "game/match/scene_library.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/vehicle_controller.h"

namespace {

const char* const RoomName = "pm-E1ABCD";

// Wide ground, and a place for each seat.
const std::string Field = R"([{ "name": "ground", "components": [
    { "type": "BoxCollider", "centre": [0, -0.5, 0], "size": [4000, 1, 4000] }] },
  { "name": "place 1", "tag": "playerspawn", "position": [0, 1, 0] },
  { "name": "place 2", "tag": "playerspawn", "position": [30, 1, 0] },
  { "name": "place 3", "tag": "playerspawn", "position": [60, 1, 0] },
  { "name": "place 4", "tag": "playerspawn", "position": [90, 1, 0] },
  { "name": "place 5", "tag": "playerspawn", "position": [120, 1, 0] },
  { "name": "place 6", "tag": "playerspawn", "position": [150, 1, 0] }])";

Files FilesOf(const PrivateParty::Options& options) {
  Files files{{"Libraries/privatematch-settings.json", R"({ "type": "PrivateMatchSettings", "_matchTimes": [1] })"}};
  if (!options.realArena) files["scenes/castle/castle-gameplay.json"] = Field;
  return files;
}

}  // namespace

// ---- A friend

GameManager& Friend::Manager() const { return *GameManager::Instance(); }
PrivateGameRoom& Friend::Room() const { return dynamic_cast<PrivateGameRoom&>(Manager().CurrentGameRoom()); }
const SlotConfig& Friend::Slot() const { return Room().SlotConfigs().at(Room().LocalSlot()); }
Car* Friend::OwnCar() const { return Manager().CurrentPlayerCar(); }
Car* Friend::CarOf(int slot) const { return Manager().GetCarByPrivateMatchSlotIndex(slot); }
RelayClient& Friend::Client() const { return app.Part<RelayClient>(); }

// ---- The party

PrivateParty::PrivateParty(const Options& options)
    : _options(options),
      _content(FilesOf(options), ContentFolder::Base::Game),
      peers({.line = options.line, .seed = options.seed, .clockStart = options.clockStart}) {}

Friend& PrivateParty::Add(const std::string& name, const std::string& scene, bool creates) {
  App::Options options = _content.Options();
  options.scene = scene;
  options.seed = _options.seed * 1000;
  App& app = peers.Add(options);
  Friend& one = *_friends.emplace_back(std::make_unique<Friend>(Friend{app, name}));
  App::Scope scope(app);
  app.Part<Device>().SetId("device of " + name);
  PlayerPersistentState::Load().nickName = name;
  for (const char* part : {"templates/screens/views", "templates/game"}) {
    Instantiate(*app.Part<Assets>().Load<Template>(part));
  }
  app.Step(Peers::FrameLength);
  GameManager& manager = one.Manager();
  app.Part<Tweens>().Kill(manager.UI());  // nobody presses Play
  manager.ConnectToNetworkServer();
  if (!Until([&] { return one.Client().IsReady(); })) throw std::runtime_error(name + " has no connection");

  manager.SetCurrentGameRoom(RoomType::PrivateGame);
  PrivateGameRoom& room = one.Room();
  room.onReadyToContinueGame.Add(&room, &PrivateGameRoom::RejoinGame);
  const Ref<SceneLibrary> levels = SceneLibrary::Instance();
  while (levels->GetLevelByIndex(room.SelectedMap)->levelName != "castle") ++room.SelectedMap;
  room.SelectedGameMode = _options.mode;
  room.SelectedKill = room.SelectedCrowns = _options.goal;
  creates ? room.CreateRoom(RoomName, "chuck", 0) : room.JoinRoom(RoomName, "chuck", 0);
  if (!Until([&] { return one.Client().Room(); })) throw std::runtime_error(name + " is not in the room");
  return one;
}

Friend& PrivateParty::Host(const std::string& name) { return Add(name, "castle-gameplay", true); }
Friend& PrivateParty::Join(const std::string& name, const std::string& scene) { return Add(name, scene, false); }

void PrivateParty::Leave(Friend& one) {
  peers.Remove(one.app);
  std::erase_if(_friends, [&](auto& other) { return other.get() == &one; });
}

std::vector<Friend*> PrivateParty::Friends() const {
  std::vector<Friend*> friends;
  for (auto& one : _friends) friends.push_back(one.get());
  return friends;
}

Friend& PrivateParty::Master() {
  for (auto& one : _friends) {
    if (one->Client().IsMaster()) return *one;
  }
  throw std::runtime_error("nobody is the master");
}

void PrivateParty::AddBots(int count) {
  Friend& host = Master();
  Peers::In(host.app, [&] {
    while (count-- > 0) host.Room().AddAI("chuck", 0);
  });
}

void PrivateParty::StartMatch() {
  Friend& host = Master();
  Peers::In(host.app, [&] { host.Room().StartSyncingGame(); });
  const bool isPlaying = Until(
      [&] {
        return std::all_of(_friends.begin(), _friends.end(),
                           [](auto& one) { return Peers::In(one->app, [&] { return one->IsPlaying(); }); });
      },
      15);
  if (!isPlaying) throw std::runtime_error("not all play" + Story());
}

// ---- Time

bool PrivateParty::Until(const std::function<bool()>& condition, double seconds) {
  return peers.Until(
      [&] {
        for (auto& one : _friends) Peers::In(one->app, [&] { UseScreens(*one); });
        return condition();
      },
      seconds);
}

void PrivateParty::Pass(double seconds) {
  Until([] { return false; }, seconds);
}

// Who has lost the line in a match comes back at once.
void PrivateParty::UseScreens(Friend& one) {
  RelayClient& client = one.Client();
  auto* room = dynamic_cast<PrivateGameRoom*>(&one.Manager().CurrentGameRoom());
  if (!room || !room->ForceDisconnectedInGame() || !one.comesBack) return;
  if (client.GetState() == RelayClient::State::Disconnected) {
    one.Manager().ConnectToNetworkServer();
  } else if (client.IsReady() && !client.Room()) {
    room->JoinRoom(RoomName, "chuck", 0);
  }
}

std::string PrivateParty::Story() const {
  std::ostringstream story;
  for (auto& one : _friends) {
    App::Scope scope(one->app);
    RelayClient& client = one->Client();
    story << "\n"
          << one->name << ": relay " << static_cast<int>(client.GetDetail()) << (client.IsMaster() ? " master" : "");
    if (!one->Manager().IsPrivateMatch()) continue;
    const PrivateGameRoom& room = one->Room();
    story << ", state " << static_cast<int>(room.CurrentRoomState()) << (room.SyncedInLobby() ? " synced" : "")
          << (room.IsInGame() ? " in game" : "") << ", " << room.TimeTillEnd() << " s left\n ";
    for (const SlotConfig& slot : room.SlotConfigs()) {
      if (slot.taken)
        story << " [" << slot.NickName() << (slot.IsTakenByAI() ? ", bot" : "") << (slot.mapLoaded ? "" : ", loads")
              << " " << slot.Kills() << "/" << slot.Deaths() << "/" << slot.Score() << "]";
    }
    story << "\n ";
    for (const Car* car : one->Manager().ActiveCars()) {
      const NetworkPlayer* owner = car->NetworkView()->Owner();
      story << " (" << car->PrivateMatchSlotIndex() << ": view " << car->ViewID()
            << (dynamic_cast<IPlayerCar*>(&car->Implementation()) ? " player" : " bot") << ", of "
            << (owner ? owner->Number() : 0) << (owner && !owner->IsActive() ? " who left" : "")
            << (car->LocalControl() ? ", here" : "") << ")";
    }
  }
  return story.str();
}
