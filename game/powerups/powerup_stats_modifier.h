// Improvement of a power-up: a component of its template. The order of these components is that of their slots.
// Disabled ones have no effect.
#pragma once

#include <string>

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"

class PowerupStatsModifier : public Component {
 public:
  static void Describe(Description& d) { FIELDS(d, PowerupStatsModifier, _id); }

  const std::string& ID() const { return _id; }  // in the library of modifiers
  void ApplyModification() {
    if (IsEnabled()) OnApplyModification();
  }

 protected:
  virtual void OnApplyModification() = 0;

 private:
  std::string _id;
};

// Increases a number of another component on the same object:
//
//   class SpikeDamageModifier final : public PowerupNumberModifier<Spike, int> {
//    public:
//     SpikeDamageModifier() : PowerupNumberModifier(&Spike::damage, 5) {}
//   };
template <class Target, class Number>
class PowerupNumberModifier : public PowerupStatsModifier {
 public:
  static void Describe(Description& d) {
    PowerupStatsModifier::Describe(d);
    FIELDS(d, PowerupNumberModifier, _increase);
  }

 protected:
  PowerupNumberModifier(Number Target::*number, Number increase) : _increase(increase), _number(number) {}
  void OnApplyModification() override {
    if (Target* target = GetObject().template Find<Target>()) target->*_number += _increase;
  }

  Number _increase;

 private:
  Number Target::*_number;
};
