// Everything that power-ups fire, lay or throw: the library "Libraries/projectiles". A projectile's place in it is what
// other peers know it by.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/content/template.h"
#include "game/core/script_library.h"

class AbstractSpawnableWeapon;
class Description;

struct ProjectileDefinition {
  static void Describe(Description& d);

  std::string name;
  std::string sound;  // level of the weapon, which adds to the sound of its shots
  Ref<Template> projectile;
};

class ProjectileLibrary : public ScriptLibrary<ProjectileLibrary> {
 public:
  static constexpr const char* LibraryName = "Libraries/projectiles";
  static void Describe(Description& d);

  const std::vector<ProjectileDefinition>& ProjectileDefinitions() const { return _projectileDefinitions; }
  const ProjectileDefinition& operator[](uint8_t index) const;  // throws when there is none
  int IndexOf(std::string_view name) const;                     // ignoring case; -1: none

 private:
  std::vector<ProjectileDefinition> _projectileDefinitions;
};

// How components refer to one of them. Content gives its name: { "_name": "missile" }.
class ProjectileMap {
 public:
  static void Describe(Description& d);

  bool IsSet() const { return !_name.empty(); }
  uint8_t Index() const;  // throws when the library lacks it
  bool Is(uint8_t index) const { return ProjectileLibrary::Instance()->IndexOf(_name) == index; }

 private:
  std::string _name;
};

// What can fire: part of a car, on every peer.
class IArmed {
 public:
  virtual ~IArmed() = default;
  virtual bool Fires(uint8_t projectileIndex) const = 0;
};

namespace ProjectilePool {
// A new one, not yet initialised.
AbstractSpawnableWeapon& FetchProjectileFromPool(int projectileIndex, const Vector3& position,
                                                 const Quaternion& rotation);
}  // namespace ProjectilePool
