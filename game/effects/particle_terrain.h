// Dust, snow or sand under wheels, by what the level's ground is painted with. One in each level.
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

  float _limit = 0.3f;  // a surface throws its effect where it weighs less: maps are painted inverted
  bool _reverseAlphaSample = false;
  ParticleMap _particleRed, _particleGreen, _particleBlue, _particleAlpha;
};
