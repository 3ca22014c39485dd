// One navigation mesh, ready for questions. Owned by its NavigationMesh.
#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "engine/math/vector.h"

class NavMeshQuery {
 public:
  explicit NavMeshQuery(std::vector<unsigned char> data);  // of BuildNavMesh, not empty
  ~NavMeshQuery();
  NavMeshQuery(const NavMeshQuery&) = delete;

  // Kinds of ground are bits here.
  struct Place {
    Vector3 point;
    unsigned polygon = 0;
  };
  std::optional<Place> Nearest(const Vector3& point, float distance, unsigned kinds) const;

  // What lies within a metre of a place, right to a hand's breadth. No search: it is read from a map.
  struct Nearby {
    float height = 0, distance = std::numeric_limits<float>::infinity();  // the latter sideways
  };
  Nearby LookAround(const Vector3& place) const;

  // Ground that can only be shut (see NavArea).
  void SetShut(int kind, bool shut);

  // Fills in the corners from the first place on. False when the way only leads to the nearest place that can be
  // reached.
  bool FindPath(const Place& from, const Place& to, unsigned kinds, std::vector<Vector3>& corners) const;

 private:
  struct Polygons;
  std::unique_ptr<Polygons> _polygons;
};
