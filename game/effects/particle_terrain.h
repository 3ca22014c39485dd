// Dust, snow or sand under wheels, according to the level's splat map. One in each level.
#pragma once

#include "game/effects/particle_map.h"
#include "game/effects/texture_splat_reader.h"

class ParticleTerrain : public TextureSplatReader {
 public:
  static void Describe(Description& d);
  static void SpawnParticle(const Vector3& worldPosition, float velocity);

  void OnCreate() override;

 private:
  void Spawn(const Vector3& position) const;

  float _limit = 0.3f;  // a surface plays its effect if its weight is below this: the maps are inverted
  bool _reverseAlphaSample = false;
  ParticleMap _particleRed, _particleGreen, _particleBlue, _particleAlpha;
};
