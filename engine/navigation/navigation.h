// Pathfinding on the navigation mesh of the loaded scenes: app.Part<Navigation>(). It uses the mesh that was added
// last; without one, nothing is found.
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

// A path found by Navigation::FindPath. Callers that search often should reuse it.
class NavPath {
 public:
  enum class State { Invalid, Partial, Complete };  // partial: leads to the nearest reachable place

  State GetState() const { return _state; }
  // Copies as many corners as fit, beginning with the start, and returns their number.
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

  // Returns the nearest point of the mesh within this distance.
  std::optional<Vector3> Nearest(const Vector3& point, float distance, AreaMask areas = AllAreas) const;
  // Returns whether there is ground within `margin` beside a place, accurate to about 0.3 m, and moves the place to its
  // height. Fast enough for thousands of calls.
  bool IsGround(Vector3& place, float margin) const;
  // Moves both ends to the nearest points of the mesh. The path is invalid if one is farther away than ReachOfEnds.
  void FindPath(const Vector3& from, const Vector3& to, AreaMask areas, NavPath& path) const;

  // Returns the bit of an area of the mesh, such as "No Teleport"; 0 for an unknown name.
  AreaMask AreaBit(std::string_view name) const;

  // For obstacles and meshes.
  void SetShut(const NavigationObstacle& obstacle, bool shut);
  void Add(NavigationMesh& mesh);
  void Remove(const NavigationMesh& mesh);

 private:
  const NavMeshQuery* Ground() const;

  std::vector<NavigationMesh*> _meshes;  // the last one is used
};
