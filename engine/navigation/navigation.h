// Where the ground of the loaded scenes can be walked or driven, and the ways across it: app.Part<Navigation>(). It
// asks the mesh that was built last; without any mesh nothing is found.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/math/vector.h"

class App;
class NavigationMesh;
class NavigationObstacle;
class NavMeshQuery;

// A set of areas, one bit each.
using AreaMask = uint32_t;
inline constexpr AreaMask AllAreas = 0xffffffff;

// A way found by Navigation::FindPath. Kept and reused by those who ask often.
class NavPath {
 public:
  enum class State { Invalid, Partial, Complete };  // partial: to the nearest place that can be reached

  State GetState() const { return _state; }
  // Copies as many as fit and answers how many; the first is the start.
  int Corners(std::span<Vector3> buffer) const;

 private:
  friend class Navigation;
  State _state = State::Invalid;
  std::vector<Vector3> _corners;
};

class Navigation {
 public:
  static constexpr float ReachOfEnds = 10;  // cars are often in the air

  explicit Navigation(App& app);

  // The nearest point of the mesh that is no farther away than that, as the crow flies.
  std::optional<Vector3> Nearest(const Vector3& point, float distance, AreaMask areas = AllAreas) const;
  // Whether there is ground at a place or so little beside it, right to a hand's breadth. Takes on its height. For
  // those who ask very often.
  bool IsGround(Vector3& place, float margin) const;
  // Both ends are first drawn to the mesh; when one is farther away than ReachOfEnds, the path is invalid.
  void FindPath(const Vector3& from, const Vector3& to, AreaMask areas, NavPath& path) const;

  // The bit of an area that the mesh names, such as "No Teleport"; 0 for a name that it does not have.
  AreaMask AreaBit(std::string_view name) const;

  // For obstacles and meshes.
  void SetShut(const NavigationObstacle& obstacle, bool shut);
  void Add(NavigationMesh& mesh);
  void Remove(const NavigationMesh& mesh);

 private:
  const NavMeshQuery* Ground() const;

  std::vector<NavigationMesh*> _meshes;  // the last one counts
};
