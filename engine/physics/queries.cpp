#include <algorithm>

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/placement.h"

namespace {

bool BeginsIn(const PlacedCollider& collider, const Vector3& origin) {
  return std::any_of(collider.pieces.begin(), collider.pieces.end(),
                     [&](const Piece& piece) { return piece.bounds.Contains(origin) && piece.shape.Contains(origin); });
}

// Calls for each piece that the ray meets, with the hit.
template <class F>
void ForEachHit(Placement& placement, const Ray& ray, F call) {
  const Vector3 direction = Normalised(ray.direction);
  if (direction == Vector3::Zero) return;
  placement.Refresh();
  placement.ForEachOnRay(ray.origin, direction, ray.length, ray.layers, ray.meetsTriggers, [&](const Piece& piece) {
    RayHit hit{.distance = ray.length, .collider = &piece.owner->collider};
    if (!piece.shape.Raycast(ray.origin, direction, hit.distance, hit.normal)) return;
    hit.point = ray.origin + direction * hit.distance;
    if (!BeginsIn(*piece.owner, ray.origin)) call(hit);
  });
}

}  // namespace

bool Physics::Raycast(const Ray& ray, RayHit& nearest) {
  Ray rest = ray;
  bool hasHit = false;
  ForEachHit(GetPlacement(), rest, [&](const RayHit& hit) {
    nearest = hit;
    rest.length = hit.distance;
    hasHit = true;
  });
  return hasHit;
}

int Physics::RaycastAll(const Ray& ray, std::span<RayHit> hits) {
  size_t count = 0;
  ForEachHit(GetPlacement(), ray, [&](const RayHit& hit) {
    // A collider of several pieces counts once, where the ray enters first.
    const auto end = hits.begin() + static_cast<ptrdiff_t>(count);
    const auto same =
        std::find_if(hits.begin(), end, [&](const RayHit& known) { return known.collider == hit.collider; });
    if (same != end) {
      if (hit.distance < same->distance) *same = hit;
    } else if (count < hits.size()) {
      hits[count++] = hit;
    }
  });
  return static_cast<int>(count);
}

Collider* Physics::AnyInSphere(const Vector3& centre, float radius, LayerMask layers, bool meetsTriggers) {
  Placement& placement = GetPlacement();
  placement.Refresh();
  Collider* found = nullptr;
  auto test = [&](const Piece& piece) {
    if (!found && piece.shape.NearestSurface(centre).height <= radius) found = &piece.owner->collider;
  };
  const Box box{centre, {radius, radius, radius}};
  placement.ForEachSolid(box, layers, test);
  if (meetsTriggers) placement.ForEachTrigger(box, layers, test);
  return found;
}
