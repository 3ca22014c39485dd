#include "engine/navigation/navigation.h"

#include <algorithm>

#include "engine/navigation/nav_mesh_query.h"
#include "engine/navigation/navigation_mesh.h"

int NavPath::Corners(std::span<Vector3> buffer) const {
  const size_t count = std::min(buffer.size(), _corners.size());
  std::copy_n(_corners.begin(), count, buffer.begin());
  return static_cast<int>(count);
}

Navigation::Navigation(App&) {}

void Navigation::Add(NavigationMesh& mesh) { _meshes.push_back(&mesh); }
void Navigation::Remove(const NavigationMesh& mesh) { std::erase(_meshes, &mesh); }

void Navigation::SetShut(const NavigationObstacle& obstacle, bool shut) {
  for (NavigationMesh* mesh : _meshes) mesh->SetShut(obstacle, shut);
}

AreaMask Navigation::AreaBit(std::string_view name) const {
  return _meshes.empty() ? 0 : _meshes.back()->AreaBit(name);
}

const NavMeshQuery* Navigation::Ground() const { return _meshes.empty() ? nullptr : _meshes.back()->Ground(); }

std::optional<Vector3> Navigation::Nearest(const Vector3& point, float distance, AreaMask areas) const {
  const NavMeshQuery* ground = Ground();
  const auto place = ground ? ground->Nearest(point, distance, areas) : std::nullopt;
  return place ? std::optional(place->point) : std::nullopt;
}

bool Navigation::IsGround(Vector3& place, float margin) const {
  const NavMeshQuery* ground = Ground();
  if (!ground) return false;
  const NavMeshQuery::Nearby nearby = ground->LookAround(place);
  if (nearby.distance > margin) return false;
  place.y = nearby.height;
  return true;
}

void Navigation::FindPath(const Vector3& from, const Vector3& to, AreaMask areas, NavPath& path) const {
  path._state = NavPath::State::Invalid;
  path._corners.clear();
  const NavMeshQuery* ground = Ground();
  if (!ground) return;
  const auto start = ground->Nearest(from, ReachOfEnds, areas), end = ground->Nearest(to, ReachOfEnds, areas);
  if (!start || !end) return;
  const bool isComplete = ground->FindPath(*start, *end, areas, path._corners);
  path._state = isComplete ? NavPath::State::Complete : NavPath::State::Partial;
}
