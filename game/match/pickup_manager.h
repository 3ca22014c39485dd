// What the managers of crowns and of power-up boxes share. A level has places where such a thing may lie, each with a
// flag that the master keeps in two of the room's properties. Of two cars at one place, the first whose claim the relay
// passes on gets the thing.
#pragma once

#include <vector>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/ref.h"
#include "game/core/grid_area.h"
#include "game/core/space_utils.h"
#include "game/match/networked_scene_object_manager.h"

class Car;
struct NetworkMessageInfo;

// What this peer's cars have touched and the relay has not yet answered for.
class PickupClaims {
 public:
  void Add(Car& car, int place) { _claims.push_back({car, place}); }
  // Somebody's claim has come back from the relay: the car here that gets the thing, if it is one of this peer.
  Car* Settle(int place, const NetworkMessageInfo& info);
  std::vector<int> Forget();  // the places

 private:
  struct Claim {
    Ref<Car> car;
    int place;
  };
  std::vector<Claim> _claims;
};

template <class Spawner>
class PickupManager : public AbstractNetworkedSceneObjectManager {
 public:
  const std::vector<Spawner*>& Spawners() const { return _spawners; }
  template <class Buffer>
  int GetInRange(const Vector3& position, float radius, Buffer& buffer) const {
    return _gridArea.GetElementsNoAlloc(position, radius, buffer);
  }
  void ForgetRequests() {  // the relay will not answer any more
    for (int place : _claims.Forget()) _spawners[place]->Restore();
  }

  void CollectItemsInScene() override {
    _claims.Forget();
    _spawners = Utils::SpatialSort<Spawner>();
    if (std::ssize(_spawners) > _flags.Count()) {
      App::Current().log.Warning("The level has more such places than a room can tell of; the last ones stay empty",
                                 _spawners.front()->GetObject().Name());
      for (int i = _flags.Count(); i < std::ssize(_spawners); ++i) _spawners[i]->GetObject().SetActive(false);
      _spawners.resize(_flags.Count());
    }
    _gridArea = NewGrid();
    for (int i = 0; i < std::ssize(_spawners); ++i) {
      _spawners[i]->Init(i, _gameManager);
      _gridArea.InjectIntoGrid(_spawners[i], _spawners[i]->GetTransform().Position(), 1, i);
    }
  }
  void PushNewState() override {
    if (IsMaster()) return _flags.Write();
    _flags.ForgetAdditions();  // from the time when this peer was the master
  }
  // Every peer hears in the same order what is taken; only the master brings things back.
  void UpdateState(int index, bool state, bool pushState) override {
    if (state && !IsMaster()) return;
    AbstractNetworkedSceneObjectManager::UpdateState(index, state, pushState);
  }

 protected:
  PickupManager(GameManager& gameManager, const char* firstKey, const char* secondKey)
      : AbstractNetworkedSceneObjectManager(gameManager, {firstKey, secondKey}) {}
  static bool IsMaster() { return App::Current().Part<RelayClient>().IsMaster(); }
  // Other peers may tell anything.
  bool HasPlace(int index) const {
    if (index >= 0 && index < std::ssize(_spawners)) return true;
    App::Current().log.Warning("Somebody took a thing that this level does not have");
    return false;
  }

  std::vector<Spawner*> _spawners;
  PickupClaims _claims;

 private:
  static GridArea<Spawner*> NewGrid() { return {10, Box{Vector3::Zero, {100, 100, 100}}}; }
  GridArea<Spawner*> _gridArea = NewGrid();
};
