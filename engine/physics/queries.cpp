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

// Of two solids that begin at the same place, always the same one comes first.
bool IsNearer(const RayHit& a, const RayHit& b) {
  if (a.distance != b.distance) return a.distance < b.distance;
  return a.collider->InstanceId() < b.collider->InstanceId();
}

}  // namespace

bool Physics::Raycast(const Ray& ray, RayHit& nearest) {
  Ray rest = ray;
  bool hasHit = false;
  ForEachHit(GetPlacement(), rest, [&](const RayHit& hit) {
    if (hasHit && !IsNearer(hit, nearest)) return;
    nearest = hit;
    rest.length = hit.distance;
    hasHit = true;
  });
  return hasHit;
}

int Physics::RaycastAll(const Ray& ray, std::span<RayHit> hits) {
  size_t count = 0;
  if (hits.empty()) return 0;
  ForEachHit(GetPlacement(), ray, [&](const RayHit& hit) {
    // Takes the place of an earlier hit of the same collider, else a free one, else that of the farthest.
    size_t place = 0;
    while (place < count && hits[place].collider != hit.collider) ++place;
    const bool isFree = place == count && count < hits.size();
    if (isFree) ++count;
    place = std::min(place, hits.size() - 1);
    if (!isFree && !IsNearer(hit, hits[place])) return;
    for (; place > 0 && IsNearer(hit, hits[place - 1]); --place) hits[place] = hits[place - 1];
    hits[place] = hit;
  });
  return static_cast<int>(count);
}

bool Physics::IsAnyInSphere(const Vector3& centre, float radius, LayerMask layers, bool meetsTriggers) {
  Placement& placement = GetPlacement();
  placement.Refresh();
  bool isAny = false;
  auto test = [&](const Piece& piece) { isAny = isAny || piece.shape.NearestSurface(centre).height <= radius; };
  const Box box{centre, {radius, radius, radius}};
  placement.ForEachSolid(box, layers, test);
  if (meetsTriggers) placement.ForEachTrigger(box, layers, test);
  return isAny;
}
