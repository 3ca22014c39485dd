// Everything that power-ups fire, lay or throw: the library "Libraries/projectiles". Other peers identify a projectile
// by its index in it.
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
  std::string sound;  // the weapon's level as text; higher ones add a layer to its sound
  Ref<Template> projectile;
};

class ProjectileLibrary : public ScriptLibrary<ProjectileLibrary> {
 public:
  static constexpr const char* LibraryName = "Libraries/projectiles";
  static void Describe(Description& d);

  const std::vector<ProjectileDefinition>& ProjectileDefinitions() const { return _projectileDefinitions; }
  const ProjectileDefinition& operator[](uint8_t index) const;  // throws if there is none
  int IndexOf(std::string_view name) const;                     // ignores case; -1 if there is none

 private:
  std::vector<ProjectileDefinition> _projectileDefinitions;
};

// Reference to a projectile in content, by its name: { "_name": "missile" }.
class ProjectileMap {
 public:
  static void Describe(Description& d);

  bool IsSet() const { return !_name.empty(); }
  uint8_t Index() const;  // throws if it is not in the library
  bool Is(uint8_t index) const { return ProjectileLibrary::Instance()->IndexOf(_name) == index; }

 private:
  std::string _name;
};

// A part of a car that can fire, on every peer.
class IArmed {
 public:
  virtual ~IArmed() = default;
  virtual bool Fires(uint8_t projectileIndex) const = 0;
};

namespace ProjectilePool {
// Returns a new one, on which Begin has not been called.
AbstractSpawnableWeapon& FetchProjectileFromPool(int projectileIndex, const Vector3& position,
                                                 const Quaternion& rotation);
}  // namespace ProjectilePool
