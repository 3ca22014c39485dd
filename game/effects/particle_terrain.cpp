#include "game/effects/particle_terrain.h"

void ParticleTerrain::SpawnParticle(const Vector3&, float) {}
