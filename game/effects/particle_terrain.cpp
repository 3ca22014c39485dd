#include "game/effects/particle_terrain.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(ParticleTerrain)

namespace {
PerApp<Ref<ParticleTerrain>> newest;
}

void ParticleTerrain::Describe(Description& d) {
  TextureSplatReader::Describe(d);
  FIELDS(d, ParticleTerrain, _limit, _reverseAlphaSample, _particleRed, _particleGreen, _particleBlue, _particleAlpha);
}

void ParticleTerrain::OnCreate() {
  TextureSplatReader::OnCreate();
  *newest = this;
}

void ParticleTerrain::SpawnParticle(const Vector3& worldPosition, float) {
  if (*newest) (*newest)->Spawn(worldPosition);
}

void ParticleTerrain::Spawn(const Vector3& position) const {
  const Vector3 local = GetTransform().InverseTransformPoint(position);
  const Weights weights = GetWeightsBilinear(local.x + 0.5f, local.z + 0.5f);
  const float alpha = 1 - static_cast<float>(weights[3]) / 255;
  if ((alpha < _limit) != _reverseAlphaSample) _particleAlpha.Spawn(position);
  const ParticleMap* maps[] = {&_particleRed, &_particleGreen, &_particleBlue};
  for (int i = 0; i < 3; ++i) {
    if (static_cast<float>(weights[i]) / 255 - alpha < _limit) maps[i]->Spawn(position);
  }
}
