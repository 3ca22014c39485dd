// Considerations about cars: where they are, what state they are in, who chases whom.
#include "engine/object/describe.h"
#include "game/match/game_manager.h"
#include "game/vehicles/ai/ai_library.h"
#include "game/vehicles/ai/poolable_bot_brain.h"
#include "game/vehicles/ai/vehicle_ai.h"
#include "game/vehicles/bot_car.h"

namespace {

Vector3 WayFrom(const Car& from, const Car& to) {
  return to.GetTransform().Position() - from.GetTransform().Position();
}

// 1 if the car drives straight in that direction, 0 if it drives straight away.
float Heading(const Car& car, const Vector3& way) {
  return Dot(Normalised(way), car.GetTransform().Forward()) * 0.5f + 0.5f;
}

}  // namespace

class ConstConsideration final : public VehicleAIConsideration {
 public:
  static void Describe(Description& d) { FIELDS(d, ConstConsideration, _value); }
  bool ComparesContexts() const override { return false; }

 protected:
  float MakeConsideration(VehicleAIContext&) override { return _value; }

 private:
  float _value = 0;
};
REGISTER_TYPE(ConstConsideration)

// ---- Positions.

class DistanceConsideration final : public CurveConsideration {
  float Measure(VehicleAIContext& context) override { return Length(WayFrom(context.Owner(), context.Target())); }
};
REGISTER_TYPE(DistanceConsideration)

class AttackAngleConsideration final : public CurveConsideration {
  float Measure(VehicleAIContext& context) override {
    return Heading(context.Owner(), WayFrom(context.Owner(), context.Target()));
  }
};
REGISTER_TYPE(AttackAngleConsideration)

class RunawayAngleConsideration final : public CurveConsideration {
  float Measure(VehicleAIContext& context) override {
    return Heading(context.Target(), WayFrom(context.Target(), context.Owner()));
  }
};
REGISTER_TYPE(RunawayAngleConsideration)

// No for a car that the bot already leans against.
class AttackCollisionConsideration final : public YesNoConsideration {
 public:
  static void Describe(Description& d) {
    YesNoConsideration::Describe(d);
    FIELDS(d, AttackCollisionConsideration, _speedThreshold);
  }

 protected:
  bool IsSo(VehicleAIContext& context) override {
    const Car &owner = context.Owner(), &target = context.Target();
    const Vector3 position = owner.GetTransform().Position();
    if (Distance(position, target.GetClosestOnAABB(position, false)) >= owner.BoundsExtents().z + 1) return true;
    return Distance(owner.VelocityVector(), target.VelocityVector()) >= _speedThreshold;
  }

 private:
  float _speedThreshold = 4;
};
REGISTER_TYPE(AttackCollisionConsideration)

// No for a car that another bot chases from a shorter distance.
class MultiChasingConsideration final : public YesNoConsideration {
  bool IsSo(VehicleAIContext& context) override {
    const Car& target = context.Target();
    const float distance = Length(WayFrom(context.Owner(), target));
    for (auto& brain : context.Owner().GameManager()->AILibrary()->ActiveAIs()) {
      const BotCar* other = brain ? brain->AILogic() : nullptr;
      if (!other || other->Target() != &target || &other->Vehicle() == &target) continue;
      if (Length(WayFrom(other->Vehicle(), target)) < distance) return false;
    }
    return true;
  }
};
REGISTER_TYPE(MultiChasingConsideration)

// ---- States.

class OwnerHealthConsideration final : public CurveConsideration {
  bool ComparesContexts() const override { return false; }
  float Measure(VehicleAIContext& context) override { return static_cast<float>(context.Owner().Health()); }
};
REGISTER_TYPE(OwnerHealthConsideration)

class TargetHealthConsideration final : public CurveConsideration {
  float Measure(VehicleAIContext& context) override { return static_cast<float>(context.Target().Health()); }
};
REGISTER_TYPE(TargetHealthConsideration)

// Frozen and slipping cars cannot get out of the way.
class TargetIsHelplessConsideration final : public YesNoConsideration {
  bool IsSo(VehicleAIContext& context) override { return context.Target().Frozen() || context.Target().Slipping(); }
};
REGISTER_TYPE(TargetIsHelplessConsideration)

class OwnerIsShieldedConsideration final : public YesNoConsideration {
  bool ComparesContexts() const override { return false; }
  bool IsSo(VehicleAIContext& context) override { return context.Owner().ShieldEnabled(); }
};
REGISTER_TYPE(OwnerIsShieldedConsideration)

class OwnerScoreConsidertaion final : public CurveConsideration {
  bool ComparesContexts() const override { return false; }
  float Measure(VehicleAIContext& context) override { return static_cast<float>(context.Owner().Score()); }
};
REGISTER_TYPE(OwnerScoreConsidertaion)

class TargetScoreConsidertaion final : public CurveConsideration {
  float Measure(VehicleAIContext& context) override { return static_cast<float>(context.Target().Score()); }
};
REGISTER_TYPE(TargetScoreConsidertaion)

class OwnerHasPowerUpConsideration final : public YesNoConsideration {
  bool ComparesContexts() const override { return false; }
  bool IsSo(VehicleAIContext& context) override { return context.Owner().HasPowerup(); }
};
REGISTER_TYPE(OwnerHasPowerUpConsideration)

class TargetHasPowerUpConsideration final : public YesNoConsideration {
  bool IsSo(VehicleAIContext& context) override { return context.Target().HasPowerup(); }
};
REGISTER_TYPE(TargetHasPowerUpConsideration)
