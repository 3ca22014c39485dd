// Actions of the bots' utility AI. Each gives the driver an order, which holds until the next one.
#include <array>
#include <limits>

#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/match/game_manager.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/powerup_manager.h"
#include "game/vehicles/ai/vehicle_ai.h"
#include "game/vehicles/bot_car.h"

namespace {
void DriveTo(BotCar& bot, const Ref<Transform>& place) {
  if (place) bot.SetTargetPosition(place->Position());
}
}  // namespace

class AttackAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override { bot.SetTarget(context.Target()); }
};
REGISTER_TYPE(AttackAction)

class GetCoinAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override { DriveTo(bot, context.TargetCoin); }
};
REGISTER_TYPE(GetCoinAction)

class GetHealthAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override { DriveTo(bot, context.TargetHealth); }
};
REGISTER_TYPE(GetHealthAction)

class GetPowerupAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override { DriveTo(bot, context.TargetPowerup); }
};
REGISTER_TYPE(GetPowerupAction)

// Chases the car with the least health.
class IdleAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override {
    Car* weakest = nullptr;
    for (Car* car : context.Owner().GameManager()->ActiveCars()) {
      if (car != &context.Owner() && (!weakest || car->Health() < weakest->Health())) weakest = car;
    }
    if (weakest) bot.SetTarget(*weakest);
  }
};
REGISTER_TYPE(IdleAction)

class RunAwayAction final : public VehicleAIAction {
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override {
    const Car &owner = context.Owner(), &target = context.Target();
    const Transform& place = owner.GetTransform();
    const Vector3 position = place.Position();
    const Vector3 away = Normalised(position - target.GetTransform().Position());
    const float halfLength = owner.BoundsExtents().z;
    const Vector3 refuge = position + Slerp(away, place.Forward(), 0.5f) * (target.Velocity() + halfLength);
    if (auto ground = GetApp().Part<Navigation>().Nearest(refuge, 2 * halfLength))
      return bot.SetTargetPosition(*ground);
    // No ground there: aside, towards the middle of the arena.
    const float side = Dot(-position, place.Right()) >= 0 ? 10.0f : -10.0f;
    bot.SetTargetPosition(position + place.Right() * side);
  }
};
REGISTER_TYPE(RunAwayAction)

class SearchPowerupAction final : public VehicleAIAction {
 public:
  static void Describe(Description& d) { FIELDS(d, SearchPowerupAction, _heightThreshold, _searchDistance); }

 private:
  void PerformBotAction(VehicleAIContext& context, BotCar& bot) override {
    const Vector3 position = context.Owner().GetTransform().Position();
    std::array<PowerUpSpawner*, 32> spawners;
    const int count = context.Owner().GameManager()->PowerUpManager()->GetInRange(position, 10, spawners);
    const PowerUpSpawner* best = nullptr;
    float bestDistance = std::numeric_limits<float>::max();
    for (int i = 0; i < count; ++i) {
      const float distance = LengthSquared(spawners[i]->GetTransform().Position() - position);
      const float height = spawners[i]->PowerUpBox().GetTransform().Position().y;
      if (height >= position.y + _heightThreshold || distance >= bestDistance) continue;
      if (distance < _searchDistance * _searchDistance && spawners[i]->LocalCollected()) continue;
      best = spawners[i];
      bestDistance = distance;
    }
    best ? bot.SetTargetPosition(best->GetTransform().Position()) : bot.GoRandomPosition();
  }

  float _heightThreshold = 1;  // metres above the bot
  float _searchDistance = 25;  // boxes farther away are not checked for having been taken
};
REGISTER_TYPE(SearchPowerupAction)

class UsePowerupAction final : public VehicleAIAction {
 public:
  static void Describe(Description& d) { FIELDS(d, UsePowerupAction, _triggerDelay); }

 private:
  void PerformBotAction(VehicleAIContext& context, BotCar&) override { Start(Fire(context.Owner())); }
  Routine Fire(Ref<Car> car) {
    co_await Seconds(_triggerDelay);
    if (car && car->CurrentPowerupState() == PowerupState::Ready) car->PowerUp();
  }

  float _triggerDelay = 0.3f;  // seconds, as a player would take
};
REGISTER_TYPE(UsePowerupAction)
