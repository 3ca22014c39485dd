// Base of everything that power-ups release into the arena: bullets, missiles, bombs, beams. Each peer creates its own
// copy from the same table and moves it; a hit counts only on the peer that controls the vehicle.
#pragma once

#include <cstdint>

#include "engine/object/component.h"

class Car;
class Description;
class GameManager;
struct ProjectileDefinition;
class Table;

class AbstractSpawnableWeapon : public Component {
 public:
  static void Describe(Description& d);

  uint8_t ProjectileIndex = 0;  // in the library; always 0 for persistent weapons
  bool IsMine = false;          // the local player fired it
  int OwnerViewID = 0;          // of the vehicle that fired: it is not hit, and gets the credit
  double TimeStamp = 0;         // network time of the shot

  void Begin(const Table& shot);  // after setting the above; if it cannot read the table, it is destroyed
  void ReturnToPool();            // ends it; further calls do nothing

 protected:
  virtual void Init(const Table& shot);       // start of the weapon; call the base's version first
  virtual void OnProjectileReturnToPool() {}  // its end effects, once

  const ProjectileDefinition& Definition() const;
  GameManager& Game() const;
  // The vehicle that a collider belongs to; null for anything else and for the vehicle that fired.
  Car* Victim(const Collider& collider) const;

  float _lifeTime = 60;  // seconds
  float _readyTime = 1;  // seconds until it is armed

 private:
  bool _hasEnded = false;
};
