// The least of the game manager with which cars run. To be removed with the landing of its own sources.
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "game/effects/highlight_recorder.h"
#include "game/match/barrel_manager.h"
#include "game/match/coin_manager.h"
#include "game/match/connection_monitor.h"
#include "game/match/game_manager_sections.h"

class MissionRunner {};
class PowerupManager {};
class RealtimeLeaderboard {};
class MissionDisplay : public Component {};

REGISTER_TYPE(GameManager)

namespace {

class InterimRoom final : public GameRoom {
 public:
  using GameRoom::GameRoom;
  EnumRoomType RoomType() const override { return EnumRoomType::IOStyle; }
  void OnCreateRoom() override {}
  void OnCreateRoomFailed(const Value::Array&) override {}
  void OnRandomJoinFailed(const Value::Array&) override {}
  void OnJoinRoomFailed(const Value::Array&) override {}
  void OnJoinedRoom() override {}
  void OnRoomPropertiesChanged(const Table&) override {}
  void OnLeaveRoom() override {}
  void OnUpdate() override {}
  void OnPeerConnected(NetworkPlayer&) override {}
  void OnPeerDisconnected(NetworkPlayer&) override {}
  void OnDisconnectedFromServer() override {}
  void ResetRoom() override {}
};

}  // namespace

void GameManager::Describe(Description&) {}
GameManager::GameManager() : _levels(std::make_unique<Levels>()) {}
GameManager::~GameManager() = default;
GameManager* GameManager::Instance() { return App::Current().Objects().FindFirst<GameManager>(); }
GameRoom& GameManager::CurrentGameRoom() {
  if (!_levels->room) _levels->room = std::make_unique<InterimRoom>(*this);
  return *_levels->room;
}
CameraTracker* GameManager::Tracker() const { return nullptr; }
std::string GameManager::RandomBotName() { return "Bot"; }
bool GameManager::SinglePlayerMode() const { return Client().Offline(); }
void GameManager::AddCar(Car& car) { _activeCars.push_back(&car); }
void GameManager::RemoveCar(Car& car) { std::erase(_activeCars, &car); }
Car* GameManager::FindCar(int viewID) const {
  for (Car* car : _activeCars) {
    if (car->ViewID() == viewID) return car;
  }
  return nullptr;
}
void GameManager::CheckSpawnAndFix(Car&) {}
void GameManager::OnVehicleDestroyed(Car&, DamageContext) {}
void GameManager::ForceDestroyCurrentVehicleIfDestroyedRemotely(Car&) {}
void GameManager::SpawnPlayer(const VehicleLibrary::Definition&, int, bool) {}
void GameManager::OnCreate() {}
void GameManager::OnStart() {}
void GameManager::OnFrame() {}
void GameManager::OnLateFrame() {}
void GameManager::OnPause(bool) {}
void GameManager::OnQuit() {}
void GameManager::OnDestroy() {}
void GameManager::OnConnectedToMaster() {}
void GameManager::OnConnectionFail(DisconnectCause) {}
void GameManager::OnFailedToConnectToServer(DisconnectCause) {}
void GameManager::OnDisconnectedFromServer() {}
void GameManager::OnCreatedRoom() {}
void GameManager::OnJoinedRoom() {}
void GameManager::OnCreateRoomFailed(const Value::Array&) {}
void GameManager::OnJoinRoomFailed(const Value::Array&) {}
void GameManager::OnRandomJoinFailed(const Value::Array&) {}
void GameManager::OnLeftRoom() {}
void GameManager::OnRoomPropertiesChanged(const Table&) {}
void GameManager::OnPeerConnected(NetworkPlayer&) {}
void GameManager::OnPeerDisconnected(NetworkPlayer&) {}
void GameManager::OnMasterClientSwitched(NetworkPlayer&) {}
void GameManager::OnUpdatedFriendList() {}
