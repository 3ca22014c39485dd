// Searches for pickups around a bot. Each stores what it found in the context, for the action that drives there. The
// result does not depend on the other car of a context, so one search serves all contexts of a decision.
#include <limits>

#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/match/coin_drop_manager.h"
#include "game/match/coin_manager.h"
#include "game/match/game_manager.h"
#include "game/powerups/powerup_manager.h"
#include "game/vehicles/ai/ai_library.h"
#include "game/vehicles/ai/vehicle_ai.h"
#include "game/vehicles/bot_car.h"

namespace {

constexpr float Nowhere = std::numeric_limits<float>::max();  // squared distance if nothing was found

float SquaredDistance(const Car& car, const Transform& place) {
  return LengthSquared(place.Position() - car.GetTransform().Position());
}

bool IsHigher(const Transform& place, const Car& car, float threshold) {
  return place.Position().y >= car.GetTransform().Position().y + threshold;
}

// Bots would wait for ever at the edge for pickups that fell into the water or behind a wall.
bool CanBeReached(const Transform& place) {
  constexpr float ReachOfCar = 2;
  return App::Current().Part<Navigation>().Nearest(place.Position(), ReachOfCar).has_value();
}

bool HasGivenUp(const Car& car, const Transform& place) {
  const auto* bot = dynamic_cast<const BotCar*>(&car.Implementation());
  return bot && bot->HasGivenUp(place.Position());
}

}  // namespace

class SearchConsideration : public CurveConsideration {
 public:
  bool ComparesContexts() const override { return false; }

 protected:
  using Place = Ref<Transform> VehicleAIContext::*;
  explicit SearchConsideration(Place place) : _place(place) {}

  float MakeConsideration(VehicleAIContext& context) override {
    const int frame = GetApp().clock.FrameCount();
    if (std::exchange(_frame, frame) != frame || _owner != &context.Owner()) {
      _owner = context.Owner();
      context.*_place = nullptr;
      _score = CurveConsideration::MakeConsideration(context);
      _found = context.*_place;
    }
    context.*_place = _found;
    return _score;
  }

 private:
  const Place _place;
  int _frame = -1;  // of the last search, whose results follow
  Ref<Car> _owner;
  Ref<Transform> _found;
  float _score = 0;
};

class SearchCoinConsideration final : public SearchConsideration {
 public:
  SearchCoinConsideration() : SearchConsideration(&VehicleAIContext::TargetCoin) {}
  static void Describe(Description& d) {
    CurveConsideration::Describe(d);
    FIELDS(d, SearchCoinConsideration, _heightThreshold, _maxScanDistance);
  }

 protected:
  float MakeConsideration(VehicleAIContext& context) override {
    return SearchConsideration::MakeConsideration(context) + _weight;
  }

  float Measure(VehicleAIContext& context) override {
    _weight = 0;
    float minDistance = Nowhere;
    const Vector3 position = context.Owner().GetTransform().Position();
    std::array<CoinSpawner*, AILibrary::BufferSize> spawners;
    int count = context.Owner().GameManager()->CrownManager()->GetInRange(position, _maxScanDistance, spawners);
    for (int i = 0; i < count; ++i) Scan(*spawners[i], context, minDistance);
    std::array<IBotScannable*, AILibrary::BufferSize> drops;
    count = CoinDropManager::GetAllActiveCoinDrops(position, _maxScanDistance, drops);
    for (int i = 0; i < count; ++i) Scan(*drops[i], context, minDistance);
    return std::sqrt(minDistance);
  }

 private:
  void Scan(IBotScannable& item, VehicleAIContext& context, float& minDistance) {
    Transform& place = item.Place();
    if (item.LocalCollected() || IsHigher(place, context.Owner(), _heightThreshold)) return;
    if (HasGivenUp(context.Owner(), place)) return;
    const float distance = SquaredDistance(context.Owner(), place);
    if (minDistance <= distance - item.Weight() || !CanBeReached(place)) return;
    minDistance = distance;
    context.TargetCoin = place;
    _weight = std::max(_weight, item.Weight());
  }

  float _heightThreshold = 1;  // metres above the bot
  float _maxScanDistance = 5;
  uint8_t _weight = 0;  // the highest of those that were the best so far
};
REGISTER_TYPE(SearchCoinConsideration)

class SearchPowerUpConsideration final : public SearchConsideration {
 public:
  SearchPowerUpConsideration() : SearchConsideration(&VehicleAIContext::TargetPowerup) {}
  static void Describe(Description& d) {
    CurveConsideration::Describe(d);
    FIELDS(d, SearchPowerUpConsideration, _heightThreshold);
  }

 protected:
  float Measure(VehicleAIContext& context) override {
    float minDistance = Nowhere;
    const Car& owner = context.Owner();
    std::array<PowerUpSpawner*, AILibrary::BufferSize> spawners;
    const int count = owner.GameManager()->PowerUpManager()->GetInRange(owner.GetTransform().Position(), 10, spawners);
    for (int i = 0; i < count; ++i) {
      if (spawners[i]->LocalCollected() || HasGivenUp(owner, spawners[i]->GetTransform())) continue;
      if (IsHigher(spawners[i]->PowerUpBox().GetTransform(), owner, _heightThreshold)) continue;
      const float distance = SquaredDistance(owner, spawners[i]->GetTransform());
      if (distance >= minDistance) continue;
      minDistance = distance;
      context.TargetPowerup = spawners[i]->GetTransform();
    }
    return std::sqrt(minDistance);
  }

 private:
  float _heightThreshold = 1;
};
REGISTER_TYPE(SearchPowerUpConsideration)

class HealthPickupConsideration final : public SearchConsideration {
 public:
  HealthPickupConsideration() : SearchConsideration(&VehicleAIContext::TargetHealth) {}
  static void Describe(Description& d) {
    CurveConsideration::Describe(d);
    FIELDS(d, HealthPickupConsideration, _maxScanDistance);
  }

 protected:
  float Measure(VehicleAIContext& context) override {
    float minDistance = Nowhere;
    const Car& owner = context.Owner();
    AILibrary::HealthPickups pickups;
    const int count = owner.GameManager()->AILibrary()->HealthPickupsAround(owner.GetTransform().Position(),
                                                                            _maxScanDistance, pickups);
    for (int i = 0; i < count; ++i) {
      if (!pickups[i] || !pickups[i]->GetObject().IsActive()) continue;
      if (HasGivenUp(owner, pickups[i]->GetTransform())) continue;
      const float distance = SquaredDistance(owner, pickups[i]->GetTransform());
      if (distance >= minDistance) continue;
      minDistance = distance;
      context.TargetHealth = pickups[i]->GetTransform();
    }
    return std::sqrt(minDistance);
  }

 private:
  float _maxScanDistance = 10;
};
REGISTER_TYPE(HealthPickupConsideration)
