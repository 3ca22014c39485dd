#include "engine/navigation/walkable_ground.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourNode.h>

#include <algorithm>

namespace {

constexpr int MostNodes = 8192;   // polygons looked at in one search
constexpr int LongestWay = 1024;  // polygons
constexpr int MostCorners = 256;

constexpr float SpotWidth = 0.4f, SpotHeight = 0.5f;
constexpr float FarthestSpot = 10000;  // metres: so far they can be told apart
constexpr float ReachAround = 1;

unsigned SpotOf(float way, float size) { return static_cast<unsigned>((way + FarthestSpot) / size); }
float MiddleOf(unsigned spot, float size) { return (static_cast<float>(spot) + 0.5f) * size - FarthestSpot; }

// Detour's own search measures a box, and prefers what lies below.
class NearestPolygon : public dtPolyQuery {
 public:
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
  std::optional<WalkableGround::Place> found;

 private:
  const dtNavMeshQuery& _query;
  Vector3 _point;
  float _distance;
};

}  // namespace

struct WalkableGround::Polygons {
  std::vector<unsigned char> data;
  dtNavMesh mesh;
  dtNavMeshQuery query;
  dtQueryFilter filter;  // takes longer to make than many a search
  dtPolyRef way[LongestWay];
  dtPolyRef last = 0;  // found last: who asks again has mostly not gone far
  // Small, for bots look at thousands of them, all over the arena.
  struct Spot {
    unsigned place = 0;
    dtPolyRef polygon = 0;
    Nearby nearby;
  };
  static constexpr unsigned Side = 256;  // spots that lie so far apart, or above each other, take turns in one place
  std::vector<Spot> spots{Side * Side};

  Spot& SpotAt(unsigned x, unsigned z) { return spots[x % Side * Side + z % Side]; }
  void ForgetSpotsAt(const dtMeshTile& tile, const dtPoly& polygon);
  const dtQueryFilter& FilterFor(unsigned kinds) {
    filter.setIncludeFlags(static_cast<unsigned short>(kinds));
    return filter;
  }
};

WalkableGround::WalkableGround(std::vector<unsigned char> data) : _polygons(std::make_unique<Polygons>()) {
  _polygons->data = std::move(data);
  _polygons->mesh.init(_polygons->data.data(), static_cast<int>(_polygons->data.size()), 0);
  _polygons->query.init(&_polygons->mesh, MostNodes);
}

WalkableGround::~WalkableGround() = default;

std::optional<WalkableGround::Place> WalkableGround::Nearest(const Vector3& point, float distance,
                                                             unsigned kinds) const {
  constexpr float Standing = 0.5f;  // so little above or below a polygon, no other one is meant
  const dtNavMeshQuery& query = _polygons->query;
  const dtQueryFilter& filter = _polygons->FilterFor(kinds);
  float height = 0;
  if (query.isValidPolyRef(_polygons->last, &filter) &&
      dtStatusSucceed(query.getPolyHeight(_polygons->last, &point.x, &height)) &&
      std::abs(height - point.y) <= std::min(Standing, distance)) {
    return Place{{point.x, height, point.z}, _polygons->last};
  }
  // Most who ask stand on the mesh: what is found close by is nearer than all that lies outside.
  for (float reach = std::min(distance, 1.0f);; reach = std::min(distance, reach * 4)) {
    const Vector3 extents{reach, reach, reach};
    NearestPolygon nearest(query, point, reach);
    query.queryPolygons(&point.x, &extents.x, &filter, &nearest);
    if (nearest.found) _polygons->last = nearest.found->polygon;
    if (nearest.found || reach >= distance) return nearest.found;
  }
}

WalkableGround::Nearby WalkableGround::LookAround(const Vector3& place) const {
  if (!(LengthSquared(place) < FarthestSpot * FarthestSpot)) return {};
  const unsigned x = SpotOf(place.x, SpotWidth), y = SpotOf(place.y, SpotHeight), z = SpotOf(place.z, SpotWidth);
  Polygons::Spot& spot = _polygons->SpotAt(x, z);
  const unsigned own = x / Polygons::Side << 24 | z / Polygons::Side << 16 | y;
  if (spot.place != own) {
    spot = {own};
    const Vector3 middle{MiddleOf(x, SpotWidth), MiddleOf(y, SpotHeight), MiddleOf(z, SpotWidth)};
    if (const auto nearest = Nearest(middle, ReachAround, ~0u)) {
      const Vector3 way = nearest->point - middle;
      spot.polygon = nearest->polygon;
      spot.nearby = {nearest->point.y, std::hypot(way.x, way.z)};
    }
  }
  if (spot.polygon != 0) _polygons->last = spot.polygon;
  return spot.nearby;
}

void WalkableGround::Polygons::ForgetSpotsAt(const dtMeshTile& tile, const dtPoly& polygon) {
  Vector3 min = Vector3::One * FarthestSpot, max = -min;
  for (int i = 0; i < polygon.vertCount; ++i) {
    const float* corner = &tile.verts[3 * polygon.verts[i]];
    min = {std::min(min.x, corner[0]), 0, std::min(min.z, corner[2])};
    max = {std::max(max.x, corner[0]), 0, std::max(max.z, corner[2])};
  }
  const unsigned endX = SpotOf(max.x + ReachAround, SpotWidth), endZ = SpotOf(max.z + ReachAround, SpotWidth);
  for (unsigned x = SpotOf(min.x - ReachAround, SpotWidth); x <= endX; ++x) {
    for (unsigned z = SpotOf(min.z - ReachAround, SpotWidth); z <= endZ; ++z) SpotAt(x, z) = {};
  }
}

void WalkableGround::SetShut(int kind, bool shut) {
  dtNavMesh& mesh = _polygons->mesh;
  const dtMeshTile* tile = const_cast<const dtNavMesh&>(mesh).getTile(0);
  for (int i = 0; i < tile->header->polyCount; ++i) {
    if (tile->polys[i].getArea() != kind) continue;
    mesh.setPolyFlags(mesh.getPolyRefBase(tile) | static_cast<dtPolyRef>(i), shut ? 0 : 1);
    _polygons->ForgetSpotsAt(*tile, tile->polys[i]);
  }
}

bool WalkableGround::FindPath(const Place& from, const Place& to, unsigned kinds, std::vector<Vector3>& corners) const {
  const dtQueryFilter& filter = _polygons->FilterFor(kinds);
  const dtNavMeshQuery& query = _polygons->query;
  dtPolyRef* way = _polygons->way;
  int length = 0;
  auto search = [&](const Place& end) {
    query.findPath(from.polygon, end.polygon, &from.point.x, &end.point.x, &filter, way, &length, LongestWay);
    return length > 0 && way[length - 1] == end.polygon;
  };
  Place end = to;
  const bool isComplete = search(to);
  if (!isComplete) {
    // The search has looked at all that can be reached.
    NearestPolygon reached(query, to.point, std::numeric_limits<float>::infinity());
    const dtNodePool& nodes = *query.getNodePool();
    for (int i = 1; i <= nodes.getNodeCount(); ++i) reached.Look(nodes.getNodeAtIdx(static_cast<unsigned>(i))->id);
    end = reached.found.value_or(from);
    search(end);
  }

  corners.resize(MostCorners);
  int count = 0;
  query.findStraightPath(&from.point.x, &end.point.x, way, length, &corners[0].x, nullptr, nullptr, &count,
                         MostCorners);
  corners.resize(static_cast<size_t>(count));
  return isComplete;
}
