/*
 * Outlines one grid cell at height 0; the added 0.5 puts the box on the cell's middle, not its
 * corner.
 */
#include "game/core/grid_area.h"

#include "game/core/space_utils.h"

void DrawGridCell(const Box& bounds, int resolution, int x, int z) {
  const Vector3 size = bounds.Size() / static_cast<float>(resolution);
  const Vector3 centre = bounds.Min() + Vector3{(x + 0.5f) * size.x, 0, (z + 0.5f) * size.z};
  Utils::DrawOrientedBoundingBoxDebug({centre.x, 0, centre.z}, Quaternion::Identity, size, 0.1f, {0, 0, 1, 1});
}
