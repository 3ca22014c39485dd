// Sends shots to all peers, and creates the weapons on each of them. A component of the persistent scene, on an object
// with a network view of its own.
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
  static Ref<ProjectileManager> Instance();  // null while no loaded scene has one
  // False while the room or the level ends: weapons that are destroyed then must not fire, hurt or explode.
  static bool MatchGoesOn();
  // Where a point on the car will be when the message arrives at the other peers.
  static Vector3 Ahead(const Car& car, const Vector3& position);

  // Sends a table to the handler with this number. Numbers without a handler of their own create a weapon.
  void RPC(uint8_t handler, NetworkTargets targets, const Table& shot);
  // Fires a weapon that each peer creates and moves itself. shot: what the weapon needs besides its position and owner.
  void Fire(const ProjectileMap& projectile, const Vector3& position, int ownerViewID, Table shot);
  // Fires a weapon that stays in the arena. timeLeft: in seconds; 0 for the weapon's usual time.
  void RPCPersistent(const ProjectileMap& projectile, const Vector3& position, int ownerViewID, float timeLeft,
                     Table shot);

  void RunRPC(uint8_t handler, const Table& shot, const NetworkMessageInfo& info);
  void RunRPCPersistent(const Table& shot, const NetworkMessageInfo& info);

  // Call when the car is about to lose the weapon, as messages about its last shots may still arrive.
  static void NoteLastShots(const Car& car, const IArmed& weapon);

 private:
  struct LastShots {
    int owner, maker, controller;  // the car's view ID, and its players
    uint8_t projectileIndex;
    Vector3 place;
    double time;
  };
  // Whether the sender controls a car at that position that has the weapon, or had it a moment ago.
  bool MayFire(int ownerViewID, uint8_t projectileIndex, const Vector3& origin, const NetworkMessageInfo& info) const;
  Routine Make(Handler make, uint8_t ownerKey, Table shot, Ref<NetworkPlayer> sender, double time);
  static void CreateDefaultWeapon(const Table& shot, const NetworkMessageInfo& info);
  static void CreatePersistentWeapon(const Table& shot, const NetworkMessageInfo& info);

  std::vector<LastShots> _lastShots;
};
