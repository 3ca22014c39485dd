// Improvement of a weapon: a component of its template. The power-up that fires the weapon selects by index which of
// them apply.
#pragma once

#include "engine/object/describe.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"

class SpawnedWeaponModifier : public Component {
 public:
  virtual void OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) = 0;
};

// Increases a number of one type of weapon; the counterpart of PowerupNumberModifier.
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
