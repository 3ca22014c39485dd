#include <algorithm>

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/placement.h"

namespace {

bool IsSeen(const PlacedCollider& collider, const Ray& ray) { return ray.layers.Has(collider.Layer()); }

bool BeginsIn(const PlacedCollider& collider, const Vector3& origin) {
  return std::any_of(collider.pieces.begin(), collider.pieces.end(),
                     [&](const Piece& piece) { return piece.bounds.Contains(origin) && piece.shape.Contains(origin); });
}

// Calls for each piece that the ray meets, with the hit.
template <class F>
void ForEachHit(const Placement& placement, const Ray& ray, F call) {
  const Vector3 direction = Normalised(ray.direction);
  if (direction == Vector3::Zero) return;
  auto test = [&](const Piece& piece) {
    RayHit hit{.distance = ray.length, .collider = &piece.owner->collider};
    if (!IsSeen(*piece.owner, ray) || !piece.shape.Raycast(ray.origin, direction, hit.distance, hit.normal)) return;
    hit.point = ray.origin + direction * hit.distance;
    if (!BeginsIn(*piece.owner, ray.origin)) call(hit);
  };
  auto testPiece = [&](const Piece* piece) { test(*piece); };
  placement.Fixed().ForEachOnRay<Piece>(ray.origin, direction, ray.length, testPiece);
  placement.Moving().ForEachOnRay<BodyMotion>(ray.origin, direction, ray.length, [&](const BodyMotion* body) {
    for (const PlacedCollider* part : body->parts) std::for_each(part->pieces.begin(), part->pieces.end(), test);
  });
  if (ray.meetsTriggers) placement.TriggerPieces().ForEachOnRay<Piece>(ray.origin, direction, ray.length, testPiece);
}

}  // namespace

bool Physics::Raycast(const Ray& ray, RayHit& nearest) {
  GetPlacement().Refresh();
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
  GetPlacement().Refresh();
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
    if (found || !layers.Has(piece.owner->Layer())) return;
    if (piece.shape.NearestSurface(centre).height <= radius) found = &piece.owner->collider;
  };
  auto testPiece = [&](const Piece* piece) { test(*piece); };
  const Box box{centre, {radius, radius, radius}};
  placement.Fixed().ForEach<Piece>(box, testPiece);
  placement.Moving().ForEach<BodyMotion>(box, [&](const BodyMotion* body) {
    for (const PlacedCollider* part : body->parts) std::for_each(part->pieces.begin(), part->pieces.end(), test);
  });
  if (meetsTriggers) placement.TriggerPieces().ForEach<Piece>(box, testPiece);
  return found;
}
