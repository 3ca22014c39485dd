/*
 * Answers questions about one navigation mesh: the nearest ground, the ground around a place, and
 * paths. The constructor loads the mesh as a single tile and surveys it into a GroundMap, a grid
 * that answers most lookups without a search. Nearest yields a Place whose polygon FindPath then
 * starts from or aims at. SetShut changes the flags of polygons and then renews the grid near
 * them, so that both stay in step. The const queries write to a shared filter and shared buffers,
 * so calls on one object must not overlap.
 */
#include "engine/navigation/nav_mesh_query.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourNode.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int MaxNodes = 8192;       // polygons visited in one search
constexpr int MaxPathLength = 1024;  // polygons
constexpr int MaxCorners = 256;

// Detour's own search uses a box, and prefers what is below the point.
class NearestPolygon : public dtPolyQuery {
 public:
  // `distance` is the farthest that counts, and shrinks with each find. Ground at exactly that
  // distance is still accepted while nothing else is found; among equals the first one stays.
  NearestPolygon(const dtNavMeshQuery& query, const Vector3& point, float distance)
      : _query(query), _point(point), _distance(distance) {}

  void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override {
    for (int i = 0; i < count; ++i) Look(polygons[i]);
  }
  void Look(dtPolyRef polygon) {
    Vector3 point;
    if (dtStatusFailed(_query.closestPointOnPoly(polygon, &_point.x, &point.x, nullptr))) return;
    const float distance = Distance(point, _point);
    if (distance > _distance || (found && distance == _distance)) return;
    _distance = distance;
    found = {point, polygon};
  }
  std::optional<NavMeshQuery::Place> found;

 private:
  const dtNavMeshQuery& _query;
  Vector3 _point;
  float _distance;
};

// Precomputed grid of ground heights, for callers that ask for thousands of places.
class GroundMap {
 public:
  static constexpr float Reach = 1;  // metres; also knows ground this far beside a cell
  struct Level {
    float height = 0, distance = std::numeric_limits<float>::infinity();  // the distance is horizontal
    dtPolyRef polygon = 0;                                                // 0: no ground
  };
  using Spot = std::array<Level, 3>;  // several levels, since bridges lead over roads; unused ones are last

  // `first` is the reference of the tile's polygon 0. Or-ing an index into it gives the reference
  // of any other polygon in the tile.
  GroundMap(const dtMeshTile& tile, const dtNavMeshQuery& query, dtPolyRef first)
      : _tile(tile), _query(query), _first(first) {
    constexpr float Width = 0.4f, MaxSpots = 500;  // along one side, or an endless ground would take all memory
    const float *min = tile.header->bmin, *max = tile.header->bmax;
    _from = {min[0] - Reach, 0, min[2] - Reach};
    const float sizeX = max[0] - min[0] + 2 * Reach, sizeZ = max[2] - min[2] + 2 * Reach;
    // Cells stay 0.4 m wide up to about 200 m of ground and grow after that: 1000 m gives 1002 /
    // 500, about 2 m.
    _width = std::max({Width, sizeX / MaxSpots, sizeZ / MaxSpots});
    _countX = static_cast<int>(sizeX / _width) + 1;
    _countZ = static_cast<int>(sizeZ / _width) + 1;
    _spots.resize(static_cast<size_t>(_countX * _countZ));
    Survey({0, _countX, 0, _countZ});
  }

  const Spot& At(const Vector3& place) const {
    static constexpr Spot Outside;
    const float x = (place.x - _from.x) / _width, z = (place.z - _from.z) / _width;
    // Tested before the cast, because casting rounds towards zero and would put -0.5 into cell 0.
    const bool isInside = x >= 0 && z >= 0 && x < static_cast<float>(_countX) && z < static_cast<float>(_countZ);
    return isInside ? _spots[static_cast<size_t>(static_cast<int>(x) * _countZ + static_cast<int>(z))] : Outside;
  }
  // Call after the polygon was shut or opened.
  void SurveyAround(const dtPoly& polygon) { Survey(SpotsNear(polygon)); }

 private:
  struct Part {
    int fromX, toX, fromZ, toZ;  // end values are exclusive
  };

  // The cells whose middle may be within Reach of the polygon, as a rectangle. With a width of 0.4
  // and the grid starting at 0, a polygon from 2 to 4 gives 1 / 0.4 = 2 and 5.4 / 0.4 = 13, so
  // cells 2 to 12.
  Part SpotsNear(const dtPoly& polygon) const {
    float minX = std::numeric_limits<float>::infinity(), maxX = -minX, minZ = minX, maxZ = -minX;
    for (int i = 0; i < polygon.vertCount; ++i) {
      const float* corner = &_tile.verts[3 * polygon.verts[i]];
      minX = std::min(minX, corner[0]), maxX = std::max(maxX, corner[0]);
      minZ = std::min(minZ, corner[2]), maxZ = std::max(maxZ, corner[2]);
    }
    auto spotAt = [&](float place, float from, int count) {
      // The upper limit is the count itself, since it also has to serve as an exclusive end.
      return std::clamp(static_cast<int>((place - from) / _width), 0, count);
    };
    return {spotAt(minX - Reach, _from.x, _countX), spotAt(maxX + Reach + _width, _from.x, _countX),
            spotAt(minZ - Reach, _from.z, _countZ), spotAt(maxZ + Reach + _width, _from.z, _countZ)};
  }

  // Clears the part and enters all open polygons near it again, not just the changed one: a
  // neighbour may now be the closest ground of a cell, or no longer be.
  void Survey(const Part& part) {
    for (int x = part.fromX; x < part.toX; ++x) {
      std::fill_n(&_spots[static_cast<size_t>(x * _countZ + part.fromZ)], part.toZ - part.fromZ, Spot());
    }
    for (int i = 0; i < _tile.header->polyCount; ++i) {
      if (_tile.polys[i].flags == 0) continue;  // shut
      const Part near = SpotsNear(_tile.polys[i]);
      const dtPolyRef polygon = _first | static_cast<dtPolyRef>(i);
      for (int x = std::max(part.fromX, near.fromX); x < std::min(part.toX, near.toX); ++x) {
        for (int z = std::max(part.fromZ, near.fromZ); z < std::min(part.toZ, near.toZ); ++z) Note(x, z, polygon);
      }
    }
  }

  // Enters the polygon's closest point to the middle of the cell. Heights less than 0.5 m apart
  // share a level, where the nearer point wins. A road at 0 m and a bridge at 5 m take two levels,
  // while ground at 5.2 m competes with the bridge.
  void Note(int x, int z, dtPolyRef polygon) {
    constexpr float SameLevel = 0.5f;  // metres
    const Vector3 middle{_from.x + (static_cast<float>(x) + 0.5f) * _width, 0,
                         _from.z + (static_cast<float>(z) + 0.5f) * _width};
    Vector3 point;
    if (dtStatusFailed(_query.closestPointOnPoly(polygon, &middle.x, &point.x, nullptr))) return;
    // Only x and z count, so the middle's height of 0 does not matter. Cells over the polygon get
    // a distance of 0.
    const float distance = std::hypot(point.x - middle.x, point.z - middle.z);
    if (distance > Reach) return;
    for (Level& level : _spots[static_cast<size_t>(x * _countZ + z)]) {
      const bool isSame = std::abs(level.height - point.y) < SameLevel;
      // Goes on only past levels of another height. An unused level has infinite distance and
      // always accepts, so levels fill from the front. A fourth height finds no room and is
      // dropped.
      if (level.polygon != 0 && !isSame) continue;
      if (distance < level.distance) level = {point.y, distance, polygon};
      return;
    }
  }

  const dtMeshTile& _tile;
  const dtNavMeshQuery& _query;
  const dtPolyRef _first;
  Vector3 _from;
  float _width = 0;
  int _countX = 0, _countZ = 0;
  std::vector<Spot> _spots;
};

}  // namespace

// Holds the Detour objects and the working memory of the queries. The mesh points into `data`, the
// query to the mesh, and the map to both, so the object must stay where it is and its members must
// keep this order.
struct NavMeshQuery::Polygons {
  explicit Polygons(std::vector<unsigned char> ground) : data(std::move(ground)) {
    // The 0 means that the mesh does not own the bytes; the vector frees them.
    mesh.init(data.data(), static_cast<int>(data.size()), 0);
    query.init(&mesh, MaxNodes);
    // The survey already runs queries, so the map can only be made once mesh and query are ready.
    map.emplace(Tile(), query, mesh.getPolyRefBase(&Tile()));
  }
  const dtMeshTile& Tile() const { return *mesh.getTile(0); }
  // The filter is shared: the next call changes what an earlier reference sees. Polygons with
  // flags 0 share no bit with any filter, which is what shuts them for every search.
  const dtQueryFilter& FilterFor(unsigned kinds) {
    filter.setIncludeFlags(static_cast<unsigned short>(kinds));
    return filter;
  }

  std::vector<unsigned char> data;
  dtNavMesh mesh;
  dtNavMeshQuery query;
  std::optional<GroundMap> map;
  dtQueryFilter filter;  // kept, since making one takes longer than many a search
  dtPolyRef way[MaxPathLength];
  Vector3 corners[MaxCorners];
};

NavMeshQuery::NavMeshQuery(std::vector<unsigned char> data) : _polygons(std::make_unique<Polygons>(std::move(data))) {}

// Defined here because unique_ptr can only delete Polygons where the type is complete.
NavMeshQuery::~NavMeshQuery() = default;

std::optional<NavMeshQuery::Place> NavMeshQuery::Nearest(const Vector3& point, float distance, unsigned kinds) const {
  constexpr float Standing = 0.5f;  // this close above or below a polygon, no other one is meant
  const dtNavMeshQuery& query = _polygons->query;
  const dtQueryFilter& filter = _polygons->FilterFor(kinds);
  for (const GroundMap::Level& level : _polygons->map->At(point)) {
    float height = 0;
    // Unused levels hold polygon 0, which is not valid. getPolyHeight fails if the point is not
    // over the polygon, so cells that merely lie beside it fall through to the search.
    if (query.isValidPolyRef(level.polygon, &filter) &&
        dtStatusSucceed(query.getPolyHeight(level.polygon, &point.x, &height)) &&
        std::abs(height - point.y) <= std::min(Standing, distance)) {
      return Place{{point.x, height, point.z}, level.polygon};
    }
  }
  // Most callers are on the mesh, so it searches nearby first.
  for (float reach = std::min(distance, 1.0f);; reach = std::min(distance, reach * 4)) {
    const Vector3 extents{reach, reach, reach};
    NearestPolygon nearest(query, point, reach);
    query.queryPolygons(&point.x, &extents.x, &filter, &nearest);
    if (nearest.found || reach >= distance) return nearest.found;
  }
}

// Picks the level nearest to the place, if within 1 m. Ground 0.3 m aside and 0.6 m up counts as
// 0.09 + 0.36 = 0.45, below the limit of 1. Unused levels are infinitely far, so without ground
// the distance stays infinite.
NavMeshQuery::Nearby NavMeshQuery::LookAround(const Vector3& place) const {
  Nearby nearest;
  float best = GroundMap::Reach * GroundMap::Reach;  // squared, in three dimensions
  for (const GroundMap::Level& level : _polygons->map->At(place)) {
    const float up = level.height - place.y, distance = level.distance * level.distance + up * up;
    if (distance > best) continue;
    best = distance;
    nearest = {level.height, level.distance};
  }
  return nearest;
}

void NavMeshQuery::SetShut(int kind, bool shut) {
  const dtMeshTile& tile = _polygons->Tile();
  // 1 is also the flag that Pack gives to these kinds, so opening restores the state they were
  // built with.
  const unsigned short flags = shut ? 0 : 1;
  for (int i = 0; i < tile.header->polyCount; ++i) {
    // Skipping those already in the wanted state saves a survey for each of them.
    if (tile.polys[i].getArea() != kind || tile.polys[i].flags == flags) continue;
    // The flags must change first, because the survey reads them to see what is shut.
    _polygons->mesh.setPolyFlags(_polygons->mesh.getPolyRefBase(&tile) | static_cast<dtPolyRef>(i), flags);
    _polygons->map->SurveyAround(tile.polys[i]);
  }
}

bool NavMeshQuery::FindPath(const Place& from, const Place& to, unsigned kinds, std::vector<Vector3>& corners) const {
  const dtQueryFilter& filter = _polygons->FilterFor(kinds);
  const dtNavMeshQuery& query = _polygons->query;
  dtPolyRef* way = _polygons->way;
  int length = 0;
  // In most cases there is a straight line.
  float free = 0;
  Vector3 wall;
  query.raycast(from.polygon, &from.point.x, &to.point.x, &filter, &free, &wall.x, way, &length, MaxPathLength);
  // Below 1 the ray met a wall. The last polygon has to match as well, since the ray follows the
  // ground and may end under a bridge when the goal is on top of it.
  if (free >= 1 && length > 0 && way[length - 1] == to.polygon) {
    corners = {from.point, to.point};
    return true;
  }
  // Fills `way` and `length` anew. For an unreachable end Detour still returns a partial way, so
  // only the last polygon tells whether it arrived.
  auto search = [&](const Place& end) {
    query.findPath(from.polygon, end.polygon, &from.point.x, &end.point.x, &filter, way, &length, MaxPathLength);
    return length > 0 && way[length - 1] == end.polygon;
  };
  Place end = to;
  const bool isComplete = search(to);
  if (!isComplete) {
    // The search has visited everything reachable: takes the nearest of it.
    NearestPolygon reached(query, to.point, std::numeric_limits<float>::infinity());
    const dtNodePool& nodes = *query.getNodePool();
    // Nodes are numbered from 1. They have to be read before the next search, which clears the
    // pool.
    for (int i = 1; i <= nodes.getNodeCount(); ++i) reached.Look(nodes.getNodeAtIdx(static_cast<unsigned>(i))->id);
    end = reached.found.value_or(from);
    // The end is now a polygon that the first search reached, so `way` leads there instead of to
    // Detour's own choice.
    search(end);
  }

  int count = 0;
  // Pulls the path tight through the polygons of `way`, which leaves corners only where it bends.
  // If that fails, the count stays 0 and the caller gets no corners.
  query.findStraightPath(&from.point.x, &end.point.x, way, length, &_polygons->corners[0].x, nullptr, nullptr, &count,
                         MaxCorners);
  corners.assign(_polygons->corners, _polygons->corners + count);
  return isComplete;
}
