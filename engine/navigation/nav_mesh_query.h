// Pathfinding and other queries on one navigation mesh. Owned by its NavigationMesh.
#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "engine/math/vector.h"

class NavMeshQuery {
 public:
  explicit NavMeshQuery(std::vector<unsigned char> data);  // the result of BuildNavMesh; not empty
  ~NavMeshQuery();
  NavMeshQuery(const NavMeshQuery&) = delete;

  struct Place {
    Vector3 point;
    unsigned polygon = 0;
  };
  // `kinds`: which kinds of ground count, one bit each.
  std::optional<Place> Nearest(const Vector3& point, float distance, unsigned kinds) const;

  // Returns the ground within a metre of a place, accurate to about 0.3 m. It is read from a precomputed grid, without
  // a search.
  struct Nearby {
    float height = 0, distance = std::numeric_limits<float>::infinity();  // the distance is horizontal
  };
  Nearby LookAround(const Vector3& place) const;

  // Shuts or opens ground of a kind above NavArea::MaxQueryable.
  void SetShut(int kind, bool shut);

  // Writes the corners of the path, beginning with the start. Returns false if the path only leads to the nearest
  // reachable place.
  bool FindPath(const Place& from, const Place& to, unsigned kinds, std::vector<Vector3>& corners) const;

 private:
  struct Polygons;
  std::unique_ptr<Polygons> _polygons;
};
