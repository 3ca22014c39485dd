// What the managers of crowns and of power-up boxes share. A level has places where such a thing may lie, each with a
// flag that the master keeps in two of the room's properties. Of two cars at one place, the first whose claim the relay
// passes on gets the thing, if it stood there by then.
#pragma once

#include <vector>

#include "engine/network/relay_client.h"
#include "engine/object/ref.h"
#include "game/match/scene_object_manager.h"

class Car;
struct NetworkMessageInfo;

// What this peer's cars have touched and the relay has not yet answered for.
class PickupClaims {
 public:
  static constexpr float Reach = 40;  // metres: a car may be well ahead of its copy here
  void Add(Car& car, int place) { _claims.push_back({car, place}); }
  // Somebody's claim has come back from the relay: the car here that gets the thing, if it is one of this peer.
  Car* Settle(int place, const NetworkMessageInfo& info);
  // Whether one of the sender's cars can have been there, as far as this peer can see.
  static bool IsInReach(const Vector3& place, const NetworkMessageInfo& info);
  bool Include(int place) const;
  // Whether the car that has touched it is still this peer's. For all others, one that they have taken over meanwhile
  // has been somewhere else.
  bool AreOfOwnCar(int place) const;
  std::vector<int> Forget();  // the places

 private:
  struct Claim {
    Ref<Car> car;
    int place;
  };
  std::vector<Claim> _claims;
};

template <class Spawner>
class PickupManager : public SceneObjectManager<Spawner> {
  using Base = SceneObjectManager<Spawner>;

 public:
  const std::vector<Spawner*>& Spawners() const { return _things; }
  void ForgetRequests() {  // the relay will not answer any more
    for (int place : _claims.Forget()) _things[place]->Restore();
  }

  void CollectItemsInScene() override {
    _claims.Forget();
    Base::CollectItemsInScene();
  }
  void PushNewState() override {
    if (IsMaster()) return _flags.Write();
    _flags.ForgetAdditions();  // from the time when this peer was the master
  }
  void RepeatChanges() override {
    Base::RepeatChanges();
    _unconfirmed = !IsMaster() && _flags.HasChanges() ? _unconfirmed + 1 : 0;
    if (_unconfirmed <= MaxUnconfirmed) return;
    _unconfirmed = 0;
    _flags.ForgetChanges();  // the master has not let that claim count
    this->Show();
  }
  // Every peer hears in the same order what is taken; only the master brings things back.
  void UpdateState(int index, bool state, bool pushState) override {
    if (!state || IsMaster()) Base::UpdateState(index, state, pushState);
  }

 protected:
  PickupManager(GameManager& gameManager, const char* firstKey, const char* secondKey)
      : Base(gameManager, {firstKey, secondKey}) {}
  static bool IsMaster() { return App::Current().Part<RelayClient>().IsMaster(); }
  // Other peers may tell anything.
  bool HasPlace(int index) const {
    if (index >= 0 && index < std::ssize(_things)) return true;
    App::Current().log.Warning("Somebody took a thing that this level does not have");
    return false;
  }

  // A claim that has come back from the relay. One for a thing that was taken, or is still to come, gets nothing.
  bool Counts(int index, const NetworkMessageInfo& info) {
    if (!HasPlace(index)) return false;
    Spawner& spawner = *_things[index];
    const bool isOwn = info.sender->IsLocal();
    const bool wasThere = isOwn ? IsMaster() || _claims.AreOfOwnCar(index)
                                : PickupClaims::IsInReach(spawner.GetTransform().Position(), info);
    if (_flags.Stands(index) && wasThere) return true;
    if (isOwn) {
      _claims.Settle(index, info);
      spawner.Restore();
    }
    return false;
  }

  // Hidden here until the relay answers; what the room tells meanwhile may be older.
  bool IsClaimed(const Spawner& spawner) const { return _flags[spawner.Index()] && _claims.Include(spawner.Index()); }

  using Base::_flags;
  using Base::_things;
  PickupClaims _claims;

 private:
  static constexpr int MaxUnconfirmed = 8;  // looks, one each second
  int _unconfirmed = 0;
};
