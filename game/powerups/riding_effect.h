// Effects that go along with what they are played on.
#pragma once

#include "engine/math/vector.h"

class ParticleInstance;
class Transform;

// At that offset in the world, for so many seconds; 0: as long as the effect usually lasts. None when it is missing.
ParticleInstance* PlayEffectOn(Transform& target, int particleId, const Vector3& offset = {}, float seconds = 0);
