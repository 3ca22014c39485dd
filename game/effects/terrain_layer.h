// The surfaces of a level's ground, for the sound of tyres. A level has one; without it skidding is silent.
#pragma once

#include <span>

#include "engine/math/vector.h"
#include "game/effects/audio_types.h"
#include "game/effects/texture_splat_reader.h"

class TerrainLayer : public TextureSplatReader {
 public:
  using WeightResult = AudioTypes::SurfaceWeight;
  static void Describe(Description& d);

  // Weight of each surface at that point. Valid until the next call; empty if the level has no TerrainLayer.
  static std::span<const WeightResult> GetWeights(const Vector3& worldPosition);

  void OnCreate() override;

 private:
  AudioTypes::Surface _surfaceRed = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceGreen = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceBlue = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceAlpha = AudioTypes::Surface::road;  // where the picture is transparent
  std::array<WeightResult, 4> _cachedresult;
};
