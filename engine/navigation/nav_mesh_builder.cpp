/*
 * Turns convex solids into the bytes of a Detour navigation mesh, with Recast doing the main
 * steps. The solids are first drawn into a grid of vertical spans, which is filtered and shrunk to
 * the ground where the agent's centre may be. Areas are then marked on that ground, and it is cut
 * into regions, contours and polygons. Pack finally gives each polygon its kind and flag and
 * serialises the result. Each stage reads what the one before it wrote, so their order is fixed,
 * and a failed stage ends the build with an empty result.
 */
#include "engine/navigation/nav_mesh_builder.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <Recast.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/math/quaternion.h"

namespace {

// Lets a unique_ptr release Recast objects with the free function that belongs to their allocator.
// The function is part of the type, so the pointer stores nothing extra.
template <auto Free>
struct Freer {
  template <class T>
  void operator()(T* thing) const {
    Free(thing);
  }
};
template <class T, auto Free>
using Held = std::unique_ptr<T, Freer<Free>>;

// Recast takes most lengths in cells.
rcConfig Configure(const NavAgent& agent, const Box& bounds) {
  constexpr float MaxCells = 1500;  // along one side, or an endless ground would take all memory
  rcConfig config = {};
  // Cells are a third of the radius wide, within 0.1 to 0.4 m, unless the ground is too large for
  // that: 1200 m along one side needs 1200 / 1500 = 0.8 m.
  config.cs = std::max(
      {std::clamp(agent.radius / 3, 0.1f, 0.4f), 2 * bounds.extents.x / MaxCells, 2 * bounds.extents.z / MaxCells});
  config.ch = 0.1f;
  config.walkableSlopeAngle = agent.slope;
  // Rounding goes to the cautious side: height and radius up, climb down. A radius of 1 m on cells
  // of 0.8 m counts as 2 cells.
  config.walkableHeight = static_cast<int>(std::ceil(agent.height / config.ch));
  config.walkableClimb = static_cast<int>(agent.step / config.ch);
  config.walkableRadius = static_cast<int>(std::ceil(agent.radius / config.cs));
  config.maxEdgeLen = static_cast<int>(12 / config.cs);
  config.maxSimplificationError = 1.3f;
  config.minRegionArea = 64;
  config.mergeRegionArea = 400;
  config.maxVertsPerPoly = DT_VERTS_PER_POLYGON;
  config.detailSampleDist = config.cs * 12;
  config.detailSampleMaxError = config.ch * 2;
  // The margin keeps the outermost surfaces inside the grid; above, there is also room for an
  // agent on the highest solid.
  const Vector3 min = bounds.Min() - Vector3::One, max = bounds.Max() + Vector3::One * (1 + agent.height);
  rcVcopy(config.bmin, &min.x);
  rcVcopy(config.bmax, &max.x);
  rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);
  return config;
}

// ---- Voxelisation

class Rasteriser {
 public:
  Rasteriser(rcContext& context, const rcConfig& config, rcHeightfield& field)
      : _context(context),
        _config(config),
        _field(field),
        _steepest(std::cos(config.walkableSlopeAngle * DegreesToRadians)) {}

  // A sphere is entered through the columns of Fill alone. Other solids need both passes, since
  // Fill only tests the middle of each cell and misses whatever lies between two middles.
  void Add(const ConvexShape& solid) {
    if (!solid.IsSphere()) AddSurface(solid);
    Fill(solid);
  }

 private:
  // Marks every cell that the surface touches, so that nothing thin is missed.
  void AddSurface(const ConvexShape& solid) {
    for (int i = 0; i < solid.FaceCount(); ++i) {
      const auto& loop = solid.GetTopology().faces[i];
      const unsigned char area = AreaOf(solid.Face(i).normal);
      // Splits the face into a fan around its first corner, which works because faces are convex:
      // four corners give the triangles 0, 1, 2 and 0, 2, 3.
      for (size_t k = 2; k < loop.size(); ++k) {
        const Vector3 corners[] = {solid.Corner(loop[0]), solid.Corner(loop[k - 1]), solid.Corner(loop[k])};
        rcRasterizeTriangle(&_context, &corners[0].x, &corners[1].x, &corners[2].x, area, _field,
                            _config.walkableClimb);
      }
    }
  }

  // Fills the inside, or there would be ground below a wall.
  void Fill(const ConvexShape& solid) {
    const Box bounds = solid.Bounds();
    const Vector3 origin{_config.bmin[0], _config.bmin[1], _config.bmin[2]};
    const Vector3 min = (bounds.Min() - origin) / _config.cs, max = (bounds.Max() - origin) / _config.cs;
    // The ends are exclusive, hence the + 1 for the cell that holds the maximum. Both ranges are
    // cut to the grid, because rcAddSpan gets these indices directly.
    for (int x = std::max(0, static_cast<int>(min.x)); x < std::min(_config.width, static_cast<int>(max.x) + 1); ++x) {
      for (int z = std::max(0, static_cast<int>(min.z)); z < std::min(_config.height, static_cast<int>(max.z) + 1);
           ++z) {
        // The ray starts 1 m under the solid and is 2 m longer than the solid is high, so both
        // casts in FillColumn begin outside it.
        const Vector3 below{origin.x + (static_cast<float>(x) + 0.5f) * _config.cs, bounds.Min().y - 1,
                            origin.z + (static_cast<float>(z) + 0.5f) * _config.cs};
        FillColumn(solid, x, z, below, 2 * bounds.extents.y + 2);
      }
    }
  }

  // Casts one ray up and one down through the middle of a cell; what lies between the two hits
  // becomes one solid span. Each distance goes in as the limit and comes back as the distance to
  // the hit. For a lone solid from y = 0 to 2, the grid starts at -1, the rays start at -1 and 3,
  // and both hit after 1 m. That gives a span from 10 to 30 in steps of 0.1 m.
  void FillColumn(const ConvexShape& solid, int x, int z, const Vector3& below, float height) {
    float fromBelow = height, fromAbove = height;
    Vector3 underside, top;
    if (!solid.Raycast(below, Vector3::Up, fromBelow, underside)) return;
    if (!solid.Raycast(below + Vector3::Up * height, Vector3::Down, fromAbove, top)) return;
    const float low = (below.y + fromBelow - _config.bmin[1]) / _config.ch;
    const float high = (below.y + height - fromAbove - _config.bmin[1]) / _config.ch;
    // Clamping to one less than the limit leaves room for `last`, which is at least one step
    // higher, so that no span is empty.
    const auto first = static_cast<unsigned short>(std::clamp(std::floor(low), 0.0f, RC_SPAN_MAX_HEIGHT - 1.0f));
    const auto last =
        static_cast<unsigned short>(std::clamp(std::ceil(high), first + 1.0f, static_cast<float>(RC_SPAN_MAX_HEIGHT)));
    rcAddSpan(&_context, _field, x, z, first, last, AreaOf(top), _config.walkableClimb);
  }

  // The y of a unit normal is the cosine of the slope: at 35 degrees the limit is 0.82. Undersides
  // have a negative y and so do not count as walkable.
  unsigned char AreaOf(const Vector3& normal) const { return normal.y > _steepest ? RC_WALKABLE_AREA : RC_NULL_AREA; }

  rcContext& _context;
  const rcConfig& _config;
  rcHeightfield& _field;
  float _steepest;  // steepest walkable slope, as the y of its normal
};

// ---- Polygons

using HeldGround = Held<rcCompactHeightfield, rcFreeCompactHeightfield>;
using HeldMesh = Held<rcPolyMesh, rcFreePolyMesh>;
using HeldDetail = Held<rcPolyMeshDetail, rcFreePolyMeshDetail>;

HeldGround FindOpenGround(rcContext& context, const rcConfig& config, std::span<const ConvexShape> solids) {
  Held<rcHeightfield, rcFreeHeightField> field(rcAllocHeightfield());
  if (!rcCreateHeightfield(&context, *field, config.width, config.height, config.bmin, config.bmax, config.cs,
                           config.ch))
    return nullptr;
  Rasteriser rasteriser(context, config, *field);
  for (const ConvexShape& solid : solids) rasteriser.Add(solid);
  // This filter has to come first: it makes low obstacles such as kerbs walkable again, and the
  // next two then remove ledges and places without headroom from the outcome.
  rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *field);
  rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *field);
  rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *field);

  HeldGround ground(rcAllocCompactHeightfield());
  if (!rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *field, *ground))
    return nullptr;
  // Takes the agent's radius off all edges, so that later queries can treat the agent as a point.
  return rcErodeWalkableArea(&context, config.walkableRadius, *ground) ? std::move(ground) : nullptr;
}

// Gives walkable cells inside the turned box the number of its kind. Cells without ground stay as
// they are, and where boxes overlap the last one wins. A kind must lie between Recast's own
// values, 0 for no ground and 63 for plain walkable ground.
void MarkKind(rcContext& context, const NavArea& kind, rcCompactHeightfield& ground) {
  const Quaternion turn = Quaternion::AngleAxis(kind.yaw, Vector3::Up);
  const Vector3 x = turn * Vector3{kind.extents.x, 0, 0}, z = turn * Vector3{0, 0, kind.extents.z};
  // The corners have to go round the outline in order, as Recast expects a polygon and not a set
  // of points.
  const Vector3 outline[] = {kind.centre - x - z, kind.centre + x - z, kind.centre + x + z, kind.centre - x + z};
  rcMarkConvexPolyArea(&context, &outline[0].x, 4, kind.centre.y - kind.extents.y, kind.centre.y + kind.extents.y,
                       static_cast<unsigned char>(kind.kind), ground);
}

HeldMesh FindPolygons(rcContext& context, const rcConfig& config, rcCompactHeightfield& ground) {
  Held<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
  HeldMesh mesh(rcAllocPolyMesh());
  // Each step needs the result of the one before, and && stops at the first failure. The 0 is the
  // border, which only meshes of several tiles need.
  const bool isDone = rcBuildDistanceField(&context, ground) &&
                      rcBuildRegions(&context, ground, 0, config.minRegionArea, config.mergeRegionArea) &&
                      rcBuildContours(&context, ground, config.maxSimplificationError, config.maxEdgeLen, *contours) &&
                      rcBuildPolyMesh(&context, *contours, config.maxVertsPerPoly, *mesh);
  return isDone ? std::move(mesh) : nullptr;
}

std::vector<unsigned char> Pack(const NavAgent& agent, const rcConfig& config, rcPolyMesh& mesh,
                                const rcPolyMeshDetail& detail) {
  // Plain ground becomes kind 0. Flags have 16 bits, so kinds up to 15 get a bit each: kind 3 gets
  // 1 << 3 = 8. Higher kinds share bit 0 with plain ground, and SetShut later switches them by
  // their area number.
  for (int i = 0; i < mesh.npolys; ++i) {
    if (mesh.areas[i] == RC_WALKABLE_AREA) mesh.areas[i] = 0;
    const bool isAskedFor = mesh.areas[i] <= NavArea::MaxQueryable;
    mesh.flags[i] = static_cast<unsigned short>(isAskedFor ? 1 << mesh.areas[i] : 1);
  }
  dtNavMeshCreateParams params = {};
  params.verts = mesh.verts;
  params.vertCount = mesh.nverts;
  params.polys = mesh.polys;
  params.polyAreas = mesh.areas;
  params.polyFlags = mesh.flags;
  params.polyCount = mesh.npolys;
  params.nvp = mesh.nvp;
  params.detailMeshes = detail.meshes;
  params.detailVerts = detail.verts;
  params.detailVertsCount = detail.nverts;
  params.detailTris = detail.tris;
  params.detailTriCount = detail.ntris;
  // These three are in metres, unlike their namesakes in rcConfig.
  params.walkableHeight = agent.height;
  params.walkableRadius = agent.radius;
  params.walkableClimb = agent.step;
  rcVcopy(params.bmin, mesh.bmin);
  rcVcopy(params.bmax, mesh.bmax);
  params.cs = config.cs;
  params.ch = config.ch;
  params.buildBvTree = true;

  unsigned char* data = nullptr;
  int size = 0;
  if (!dtCreateNavMeshData(&params, &data, &size)) return {};
  // Detour allocated the buffer, so it is copied and then given back through dtFree.
  std::vector<unsigned char> packed(data, data + size);
  dtFree(data);
  return packed;
}

}  // namespace

std::vector<unsigned char> BuildNavMesh(const NavAgent& agent, std::span<const ConvexShape> solids,
                                        std::span<const NavArea> kinds) {
  if (solids.empty()) return {};
  // Starts from a real solid, as an empty box at the origin would stretch the bounds to there.
  Box bounds = solids[0].Bounds();
  for (const ConvexShape& solid : solids) bounds.Grow(solid.Bounds());
  const rcConfig config = Configure(agent, bounds);
  rcContext context(false);

  const HeldGround ground = FindOpenGround(context, config, solids);
  if (!ground) return {};
  // Has to happen after the erosion and before the regions are built, since regions do not cross
  // from one area into another; this way each polygon has a single kind.
  for (const NavArea& kind : kinds) {
    MarkKind(context, kind, *ground);
  }
  const HeldMesh mesh = FindPolygons(context, config, *ground);
  const HeldDetail detail(rcAllocPolyMeshDetail());
  // Pure walls or slopes that are too steep can leave a valid mesh without polygons, which also
  // counts as no ground.
  if (!mesh || mesh->npolys == 0) return {};
  if (!rcBuildPolyMeshDetail(&context, *mesh, *ground, config.detailSampleDist, config.detailSampleMaxError, *detail))
    return {};
  return Pack(agent, config, *mesh, *detail);
}
