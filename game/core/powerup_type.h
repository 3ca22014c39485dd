// The kinds of power-ups. Saved states, settings and other players' machines know them by their numbers.
#pragma once

#include <cstdint>

#include "engine/object/enum.h"

enum class PowerupType : uint8_t {
  Boost = 0,
  Turret = 1,
  TurretSuper = 2,
  HomingMissile = 3,
  Oil = 4,
  Health = 5,
  Shield = 6,
  Spikes = 7,
  LandMine = 9,
  Teleport = 10,
  ShockShield = 11,
  RailGun = 12,
  TurretLeft = 14,
  TurretRight = 15,
  TurretRear = 16,
  FreezeCannon = 17,
  Trebuchet = 18,
  TurretLeftDouble = 19,
  TurretRightDouble = 20,
  TurretSurround = 21,
  HomingMissileMultiTargets = 22,
  ShockShieldDragon = 23,
  TurretGroup = 24,
  BoostSuperHero = 25,
  MaxAvailablePowerup = 26,
  None = 100
};

const EnumMembers& MembersOf(PowerupType);
