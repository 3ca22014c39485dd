// Dust, snow or sand under wheels, by what the level's ground is painted with.
#pragma once

#include "engine/math/vector.h"

namespace ParticleTerrain {
void SpawnParticle(const Vector3& worldPosition, float velocity);
}
