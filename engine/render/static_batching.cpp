#include "engine/render/static_batching.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <map>
#include <utility>

#include "engine/render/draw_list.h"
#include "engine/render/palette.h"
#include "engine/render/renderer.h"

namespace {

constexpr float CellSize = 18;      // metres
constexpr size_t MinNewcomers = 8;  // since each merge rebuilds whole groups

int CellOf(float at) { return static_cast<int>(std::lround(at / CellSize)); }

void Add(const Mesh& mesh, const Matrix4& matrix, std::vector<Vertex>& vertices, std::vector<uint32_t>& indices) {
  const auto first = static_cast<uint32_t>(vertices.size());
  const float* m = matrix.m;
  const Vector3 x{m[0], m[1], m[2]}, y{m[4], m[5], m[6]}, z{m[8], m[9], m[10]};
  // Inverse transpose, for uneven scales.
  const Vector3 normalX = x / Dot(x, x), normalY = y / Dot(y, y), normalZ = z / Dot(z, z);
  for (const Vertex& vertex : mesh.Vertices()) {
    Vertex& copy = vertices.emplace_back(vertex);
    const Vector3& n = vertex.normal;
    copy.position = TransformPoint(matrix, vertex.position);
    copy.normal = Normalised(normalX * n.x + normalY * n.y + normalZ * n.z);
  }
  for (uint32_t index : mesh.Indices()) indices.push_back(first + index);
}

}  // namespace

void StaticBatching::Update(const Palette* palette, int paletteVersion, Log& log) {
  const bool isRepainted = std::exchange(_paletteVersion, paletteVersion) != paletteVersion;
  for (Group& group : _groups) {
    const bool hasLost = std::erase_if(group.members, [](auto& member) { return !member || !Keeps(*member); }) > 0;
    const bool isOutdated = (isRepainted && !group.palette) || Versions(group, log) != group.versions;
    if (hasLost || isOutdated) Fill(group, palette, paletteVersion, log);
  }
  std::erase_if(_groups, [](const Group& group) { return group.members.empty(); });
}

bool StaticBatching::Keeps(MeshRenderer& member) {
  if (member.IsStill()) return true;
  member._isRestless = member._isJoined;
  member._isJoined = false;
  return false;
}

Mesh& StaticBatching::MeshOf(const Group& group, const MeshRenderer& member, Log& log) {
  return group.palette ? member.GetMesh()->In(*group.palette, log) : *member.GetMesh();
}

int StaticBatching::Versions(const Group& group, Log& log) {
  int sum = 0;
  for (const Ref<MeshRenderer>& member : group.members) sum += MeshOf(group, *member, log).Version();
  return sum;
}

// Each column of the arena is a part of the mesh, so that invisible columns are culled. Neighbouring visible ones take
// one draw call.
void StaticBatching::Fill(Group& group, const Palette* palette, int paletteVersion, Log& log) {
  std::map<int, std::vector<MeshRenderer*>> columns;
  size_t vertexCount = 0, indexCount = 0;
  for (const Ref<MeshRenderer>& member : group.members) {
    columns[CellOf(member->Bounds().centre.x)].push_back(member.Get());
    member->_isJoined = true;
    Mesh& mesh = MeshOf(group, *member, log);
    mesh.UsePalette(palette, paletteVersion, log);
    vertexCount += mesh.Vertices().size();
    indexCount += mesh.Indices().size();
  }
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  vertices.reserve(vertexCount);
  indices.reserve(indexCount);
  std::vector<Mesh::Part> parts;
  for (auto& [column, members] : columns) {
    const int first = static_cast<int>(indices.size());
    for (MeshRenderer* member : members) Add(MeshOf(group, *member, log), member->Place(), vertices, indices);
    parts.push_back({first, static_cast<int>(indices.size()) - first});
  }
  group.mesh.Set(std::move(vertices), std::move(indices), std::move(parts));
  group.mesh.KeepOnlyOnDevice();
  group.versions = Versions(group, log);
}

void StaticBatching::Collect(DrawList& list) {
  for (Group& group : _groups) {
    Drawing drawing;
    drawing.mesh = &group.mesh;
    drawing.castsShadows = group.castsShadows;
    const int count = static_cast<int>(group.mesh.Parts().size());
    for (drawing.part = 0; drawing.part < count; ++drawing.part) list.items.push_back(drawing);
  }
  if (list.still.size() < MinNewcomers) return;
  for (MeshRenderer* renderer : list.still) GroupOf(*renderer).members.push_back(renderer);
}

StaticBatching::Group& StaticBatching::GroupOf(const MeshRenderer& renderer) {
  const Box bounds = renderer.Bounds();
  const bool castsShadows = renderer.castsShadows && bounds.extents.y >= FlatBelow;
  const bool isWide = std::max(bounds.extents.x, bounds.extents.z) > CellSize;
  const int row = isWide || !castsShadows ? INT_MAX : CellOf(bounds.centre.z);
  for (Group& group : _groups) {
    if (group.row == row && group.castsShadows == castsShadows && group.palette == renderer.OwnPalette()) return group;
  }
  return _groups.emplace_back(Group{row, castsShadows, renderer.OwnPalette(), {}, {}});
}
