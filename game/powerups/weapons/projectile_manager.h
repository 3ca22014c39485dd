// Tells all peers of shots, and makes on each of them what was fired. A component of the persistent scene, beside a
// network view of its own.
#pragma once

#include <cstdint>

#include "engine/network/network_view.h"

class Car;
class Description;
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
  void RunRPCPersistent(const Table& shot);

 private:
  static void CreateDefaultWeapon(const Table& shot, const NetworkMessageInfo& info);
};
