// Tells all peers of shots, and makes on each of them what was fired. A component of the persistent scene, beside a
// network view of its own.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/network/network_view.h"

class Car;
class Description;
class IArmed;
class ProjectileMap;

class ProjectileManager : public Component {
 public:
  using Handler = void (*)(const Table& shot, const NetworkMessageInfo& info);
  static void Describe(Description& d);
  static Ref<ProjectileManager> Instance();  // none while no loaded scene has one
  // Else things go because the room or the level does: they fire, hurt and explode no more.
  static bool MatchGoesOn();
  // Where a place on that car will be when the others hear of it.
  static Vector3 Ahead(const Car& car, const Vector3& position);

  // Anything that the handler of that number understands. A number without one makes a weapon.
  void RPC(uint8_t handler, NetworkTargets targets, const Table& shot);
  // A weapon that each peer makes and moves by itself. The table holds what it needs beside its place and its owner.
  void Fire(const ProjectileMap& projectile, const Vector3& position, int ownerViewID, Table shot);
  // One that stays in the arena, for so many seconds; 0: as long as its kind does.
  void RPCPersistent(const ProjectileMap& projectile, const Vector3& position, int ownerViewID, float timeLeft,
                     Table shot);

  void RunRPC(uint8_t handler, const Table& shot, const NetworkMessageInfo& info);
  void RunRPCPersistent(const Table& shot, const NetworkMessageInfo& info);

  // That car is about to lose it; the word of its last shots may still be on its way.
  static void NoteLastShots(const Car& car, const IArmed& weapon);

 private:
  struct LastShots {
    int owner, maker, controller;  // the car, and whose it was
    uint8_t projectileIndex;
    Vector3 place;
    double time;
  };
  // Shots begin at a car of their sender, which holds that weapon or has just held it.
  bool MayFire(int ownerViewID, uint8_t projectileIndex, const Vector3& origin, const NetworkMessageInfo& info) const;
  Routine Make(Handler make, uint8_t ownerKey, Table shot, Ref<NetworkPlayer> sender, double time);
  static void CreateDefaultWeapon(const Table& shot, const NetworkMessageInfo& info);
  static void CreatePersistentWeapon(const Table& shot, const NetworkMessageInfo& info);

  std::vector<LastShots> _lastShots;
};
