#include "engine/physics/surroundings.h"

#include <algorithm>

#include "engine/physics/placed_collider.h"

namespace {

constexpr float Size = 2;  // of a spot, in metres
constexpr int Side = 64;   // spots along each side of what is remembered

int SpotOf(float place) {
  const float spots = place / Size;
  const int towardsZero = static_cast<int>(spots);
  return towardsZero - (spots < static_cast<float>(towardsZero) ? 1 : 0);
}

}  // namespace

bool Surroundings::Know(const Box& box) const {
  return box.extents.x <= _reach && box.extents.z <= _reach && IsReal(box.centre);
}

Surroundings::Spot& Surroundings::At(int x, int z) const {
  if (_spots.empty()) _spots.resize(Side * Side);
  return _spots[(x & (Side - 1)) * Side + (z & (Side - 1))];
}

const BoxList<const Piece>& Surroundings::Around(const Vector3& place) const {
  const int x = SpotOf(place.x), z = SpotOf(place.z);
  Spot& spot = At(x, z);
  if (spot.isKnown && spot.x == x && spot.z == z) return spot.pieces;
  spot.x = x;
  spot.z = z;
  spot.isKnown = true;
  spot.pieces.Clear();
  const float half = Size / 2, reach = half + _reach;
  const Vector3 centre{static_cast<float>(x) * Size + half, 0, static_cast<float>(z) * Size + half};
  // The highest first: rays to the ground then find it at once.
  std::vector<const Piece*> pieces;
  _pieces.ForEach<const Piece>({centre, {reach, BoundsTree::LongestRay, reach}},
                               [&pieces](const Piece* piece) { pieces.push_back(piece); });
  std::stable_sort(pieces.begin(), pieces.end(),
                   [](const Piece* a, const Piece* b) { return a->bounds.Max().y > b->bounds.Max().y; });
  for (const Piece* piece : pieces) {
    int anywhere = BoxList<const Piece>::Nowhere;
    spot.pieces.Put(anywhere, piece->bounds, piece);
  }
  return spot.pieces;
}

void Surroundings::Forget(const Box& changed) {
  const Vector3 reach{_reach, 0, _reach}, min = changed.Min() - reach, max = changed.Max() + reach;
  if (_spots.empty()) return;
  if (changed.extents.x + changed.extents.z > Size * Side / 2) return _spots.clear();
  if (!IsReal(changed.centre)) return;  // nothing is remembered so far out
  for (int x = SpotOf(min.x); x <= SpotOf(max.x); ++x) {
    for (int z = SpotOf(min.z); z <= SpotOf(max.z); ++z) At(x, z).isKnown = false;
  }
}
