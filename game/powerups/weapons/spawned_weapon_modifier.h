// What improves a weapon: components of its template. The power-up that fires it says by their order which of them
// apply.
#pragma once

#include "engine/object/describe.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"

class SpawnedWeaponModifier : public Component {
 public:
  virtual void OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) = 0;
};

// Raises one number of one kind of weapon; the counterpart of PowerupNumberModifier.
template <class Weapon, class Number>
class WeaponNumberModifier : public SpawnedWeaponModifier {
 public:
  static void Describe(Description& d) { FIELDS(d, WeaponNumberModifier, _increase); }
  void OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) override {
    if (auto* fitting = dynamic_cast<Weapon*>(&weapon)) fitting->*_number += _increase;
  }

 protected:
  WeaponNumberModifier(Number Weapon::*number, Number increase) : _number(number), _increase(increase) {}

 private:
  Number Weapon::*_number;
  Number _increase;
};
