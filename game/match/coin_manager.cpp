#include "game/match/coin_manager.h"

#include <algorithm>

#include "engine/time/tween.h"
#include "game/core/game_settings.h"
#include "game/core/space_utils.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/match/coin_spawner.h"
#include "game/match/game_manager_sections.h"

CoinManager::CoinManager(GameManager& gameManager) : AbstractNetworkedSceneObjectManager(gameManager) {}

CoinManager::~CoinManager() { StopTimers(); }

GridArea<CoinSpawner*> CoinManager::NewGrid() { return {10, Box{Vector3::Zero, {100, 100, 100}}}; }

void CoinManager::StopTimers() { App::Current().Part<Tweens>().Kill(TWEEN_ID); }

void CoinManager::CollectItemsInScene() {
  _coinSpawners = Utils::SpatialSort<CoinSpawner>();
  if (_coinSpawners.size() > MostCrowns) {
    App::Current().log.Warning("The level has more crown points than a room can tell of; the last ones stay empty");
    for (size_t i = MostCrowns; i < _coinSpawners.size(); ++i) _coinSpawners[i]->GetObject().SetActive(false);
    _coinSpawners.resize(MostCrowns);
  }
  _gridArea = NewGrid();
  _coinRequests.clear();
  for (int i = 0; i < std::ssize(_coinSpawners); ++i) {
    _coinSpawners[i]->Init(i, _gameManager);
    _gridArea.InjectIntoGrid(_coinSpawners[i], _coinSpawners[i]->GetTransform().Position(), 1, i);
  }
}

std::vector<int> CoinManager::PointsOfGroup() const {
  std::vector<int> points;
  for (const CoinSpawner* spawner : _coinSpawners) {
    if (spawner->Group() == _activeGroup) points.push_back(spawner->Index());
  }
  return points;
}

void CoinManager::Clear() {
  StopTimers();
  _activeSpawners.clear();
  _flagArray.assign(MostCrowns, false);
}

void CoinManager::SpawnInitialCrowns(int group) {
  _activeGroup = group;
  Clear();
  _synchronise = false;
  std::vector<int> points = PointsOfGroup();
  App::Current().random.Shuffle(points);
  points.resize(std::min<size_t>(points.size(), GameSettings::Instance()->MaxCoinsInMap()));
  for (int point : points) _flagArray[point] = true;
  _activeSpawners = std::move(points);
  PushNewState();
}

void CoinManager::SpawnNewCoin() {
  std::vector<int> free = PointsOfGroup();
  std::erase_if(free, [&](int point) {
    return std::find(_activeSpawners.begin(), _activeSpawners.end(), point) != _activeSpawners.end();
  });
  if (free.empty()) return App::Current().log.Warning("All spawners in use");
  const int point = Utils::RandomElement(free);
  _activeSpawners.push_back(point);
  auto spawn = [this, point] { UpdateState(point, true, true); };
  TweenSequence timer = App::Current().Part<Tweens>().Sequence(TWEEN_ID);
  timer.Interval(GameSettings::Instance()->TimeToSpawnNewCoin()).Call(this, spawn);
}

void CoinManager::SpawnAndSetGroup(int group) {
  _activeGroup = group;
  StopTimers();
  _synchronise = false;
  for (int point : PointsOfGroup()) {
    _activeSpawners.push_back(point);
    _flagArray[point] = true;
  }
  PushNewState();
}

void CoinManager::RespawnActiveGroup() {
  Clear();
  SpawnAndSetGroup(_activeGroup);
}

void CoinManager::ClearAll(bool respawn) {
  _respawn = respawn;
  Clear();
  PushNewState();
}

void CoinManager::PushNewState() {
  if (!Client().Room() || !Client().IsMaster()) return;
  const std::vector<int> words = Utils::IntFromFlagArray(_flagArray, 2);
  Client().SetProperties(Table{{KEY_COIN_STATE_A, words[0]}, {KEY_COIN_STATE_B, words[1]}});
}

void CoinManager::UpdateState(int index, bool state, bool pushState) {
  _flagArray[index] = state;
  if (pushState) PushNewState();
}

void CoinManager::ApplyStateChange(const Table& changed) {
  if (!changed.Has(KEY_COIN_STATE_A) || !changed.Has(KEY_COIN_STATE_B)) return;
  const uint32_t words[] = {static_cast<uint32_t>(changed.Get<int>(KEY_COIN_STATE_A)),
                            static_cast<uint32_t>(changed.Get<int>(KEY_COIN_STATE_B))};
  for (int i = 0; i < MostCrowns; ++i) _flagArray[i] = words[i / 32] >> (i % 32) & 1;
  for (CoinSpawner* spawner : _coinSpawners) spawner->Collect(_flagArray[spawner->Index()], _synchronise);
  _synchronise = false;
}

void CoinManager::Collect(CoinSpawner& spawner, Car& car) {
  _coinRequests.push_back({&car, spawner.Index()});
  _gameManager.View().Call("RPCCollectCoin", NetworkTargets::AllViaServer, {spawner.Index()});
}

void CoinManager::Collected(int spawnerIndex, const NetworkMessageInfo& info) {
  if (spawnerIndex < 0 || spawnerIndex >= std::ssize(_coinSpawners)) {
    return App::Current().log.Warning("Somebody took a crown that this level does not have");
  }
  UpdateState(spawnerIndex, false, true);
  if (_respawn) {
    const auto taken = std::find(_activeSpawners.begin(), _activeSpawners.end(), spawnerIndex);
    const auto place = taken - _activeSpawners.begin();  // not free yet while its replacement is chosen
    const bool wasActive = taken != _activeSpawners.end();
    SpawnNewCoin();
    if (wasActive) _activeSpawners.erase(_activeSpawners.begin() + place);
  }
  const auto request = std::find_if(_coinRequests.begin(), _coinRequests.end(),
                                    [&](const CoinRequest& one) { return one.spawnerIndex == spawnerIndex; });
  if (request == _coinRequests.end()) return;
  const Ref<Car> car = request->car;
  _coinRequests.erase(request);
  if (!info.sender->IsLocal() || !car) return;
  car->AddPoint(1, PointType::NormalDrop);
  if (auto audio = AudioManager::Instance()) audio->CollectTrophy(*car);
}

void CoinManager::ForgetRequests() {
  for (const CoinRequest& request : std::exchange(_coinRequests, {})) _coinSpawners[request.spawnerIndex]->Restore();
}

void CoinManager::OnMasterClientSwitched() {
  StopTimers();
  App::Current().log.Info(std::string("Switching master client for coin manager ") +
                          (Client().IsMaster() ? "True" : "False"));
  if (!_respawn) return;
  _activeSpawners.clear();
  for (const CoinSpawner* spawner : _coinSpawners) {
    if (_flagArray[spawner->Index()]) _activeSpawners.push_back(spawner->Index());
  }
  const int missing = GameSettings::Instance()->MaxCoinsInMap() - static_cast<int>(_activeSpawners.size());
  for (int i = 0; i < missing; ++i) SpawnNewCoin();
}
