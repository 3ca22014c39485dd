#include "game/match/tutorial/tutorial_scene_events.h"

#include <array>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/core/object_tracker.h"
#include "game/core/space_utils.h"
#include "game/match/coin_drop_manager.h"
#include "game/match/coin_manager.h"
#include "game/match/game_manager.h"
#include "game/match/tutorial/tutorial_manager_runner.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(TutorialSceneEvents)

namespace {

TutorialManagerRunner* Tutorial() {
  GameManager* manager = GameManager::Instance();
  return manager ? dynamic_cast<TutorialManagerRunner*>(&manager->SceneRunner()) : nullptr;
}

}  // namespace

void TutorialSceneEvents::Describe(Description& d) {
  using E = TutorialSceneEvents;
  FIELDS(d, E, _titleAnimation, _trophyInRangeDistance, _trophyOutOfRangeDistance, _trophyDropIndicator,
         _startSpawnPosition, _stopPoint, _demoBotSpawnPoint, _demoEnemyCameraPoint, _botSpawnPoints);
  d.Operation("ProcessEvent", &E::ProcessEvent);
}

void TutorialSceneEvents::ProcessEvent(std::string) {
  if (TutorialManagerRunner* tutorial = Tutorial()) tutorial->RunTitleAnimation();
}

void TutorialSceneEvents::OnFrame() {
  const TutorialManagerRunner* tutorial = _playerCar ? Tutorial() : nullptr;
  if (!tutorial) return;
  if (tutorial->CurrentState() == TutorialState::WarmupGame) return MarkNearestCrown();
  const Vector3 beyond = _playerCar->GetTransform().Position() - _stopPoint->Position();
  if (tutorial->CurrentState() == TutorialState::ControlDemo && Dot(beyond, _stopPoint->Forward()) > 0) {
    _playerCar->SetMaxVelocityMultipler(0);
  }
}

float TutorialSceneEvents::DistanceTo(IBotScannable& crown) const {
  return Length(VectorExtensions::GetXZ(crown.Place().Position() - _playerCar->GetTransform().Position()));
}

void TutorialSceneEvents::MarkNearestCrown() {
  const bool isMarked = _closestCrown && !_closestCrown->LocalCollected();
  if (isMarked && DistanceTo(*_closestCrown) < _trophyOutOfRangeDistance) return;
  ClearIndicators();
  float shortest = _trophyInRangeDistance;
  std::array<IBotScannable*, 64> dropped;
  const Vector3 position = _playerCar->GetTransform().Position();
  const int count = CoinDropManager::GetAllActiveCoinDrops(position, shortest, dropped);
  std::vector<IBotScannable*> crowns(dropped.begin(), dropped.begin() + count);
  for (CoinSpawner* spawner : GameManager::Instance()->CrownManager()->Spawners()) crowns.push_back(spawner);
  for (IBotScannable* crown : crowns) {
    const float distance = DistanceTo(*crown);
    if (crown->LocalCollected() || distance >= shortest) continue;
    shortest = distance;
    _closestCrown = crown;
  }
  if (!_closestCrown) return;
  _indicator = Instantiate(*_trophyDropIndicator);
  _indicator->Find<ObjectTracker>()->Init(&_closestCrown->Place(), {});
}

void TutorialSceneEvents::ClearIndicators() {
  _closestCrown = nullptr;
  Destroy(_indicator.Get());
  _indicator = nullptr;
}
