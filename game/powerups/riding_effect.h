// Effects that follow the object on which they are played.
#pragma once

#include "engine/math/vector.h"

class ParticleInstance;
class Transform;

// offset: in world space. seconds: 0 for the effect's usual time. Returns null if there is no such effect.
ParticleInstance* PlayEffectOn(Transform& target, int particleId, const Vector3& offset = {}, float seconds = 0);
