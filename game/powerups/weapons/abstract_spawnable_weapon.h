// What a power-up releases into the arena: bullets, missiles, bombs, beams. Every peer makes its own copy from the same
// table and moves it by itself; a hit counts only on the peer that controls the vehicle that was hit.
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

  uint8_t ProjectileIndex = 0;  // in the library; of persistent weapons always 0
  bool IsMine = false;          // the player at this machine fired it
  int OwnerViewID = 0;          // of the vehicle that fired: it is not hit, and has the credit
  double TimeStamp = 0;         // network time of the shot

  void Begin(const Table& shot);  // after the fields above were set. Nothing stays of one that cannot read the table
  void ReturnToPool();            // ends it; further calls do nothing

 protected:
  virtual void Init(const Table& shot);       // here each weapon begins; its base's comes first
  virtual void OnProjectileReturnToPool() {}  // its end effects, once

  const ProjectileDefinition& Definition() const;
  GameManager& Game() const;
  // The vehicle that a collider belongs to, none for anything else and for the vehicle that fired.
  Car* Victim(const Collider& collider) const;

  float _lifeTime = 60;  // seconds
  float _readyTime = 1;  // seconds until it is armed

 private:
  bool _hasEnded = false;
};
