#include "engine/navigation/walkable_ground.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourNode.h>

#include <algorithm>
#include <unordered_map>

namespace {

constexpr int MostNodes = 8192;   // polygons looked at in one search
constexpr int LongestWay = 1024;  // polygons
constexpr int MostCorners = 256;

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
  std::unordered_map<uint64_t, Nearby> spots;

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
  constexpr float Width = 0.3f, Height = 0.5f;  // of a spot
  const Vector3 spot{std::floor(place.x / Width), std::floor(place.y / Height), std::floor(place.z / Width)};
  if (!(LengthSquared(spot) < 1e12f)) return {};
  auto bits = [](float number) { return static_cast<uint64_t>(static_cast<int>(number)) & 0x1fffff; };
  const auto [found, isNew] = _polygons->spots.try_emplace(bits(spot.x) << 42 | bits(spot.y) << 21 | bits(spot.z));
  if (isNew) {
    const Vector3 middle{(spot.x + 0.5f) * Width, (spot.y + 0.5f) * Height, (spot.z + 0.5f) * Width};
    if (const auto nearest = Nearest(middle, 1, ~0u)) {
      const Vector3 way = nearest->point - middle;
      found->second = {nearest->point.y, std::hypot(way.x, way.z)};
    }
  }
  return found->second;
}

void WalkableGround::SetShut(int kind, bool shut) {
  _polygons->spots.clear();
  dtNavMesh& mesh = _polygons->mesh;
  const dtMeshTile* tile = const_cast<const dtNavMesh&>(mesh).getTile(0);
  for (int i = 0; i < tile->header->polyCount; ++i) {
    if (tile->polys[i].getArea() != kind) continue;
    mesh.setPolyFlags(mesh.getPolyRefBase(tile) | static_cast<dtPolyRef>(i), shut ? 0 : 1);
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
