// The surfaces that the ground of a level is painted with, for the sound of tyres. A level has one; without it skidding
// is silent.
#pragma once

#include <span>

#include "engine/math/vector.h"
#include "game/effects/audio_types.h"
#include "game/effects/texture_splat_reader.h"

class TerrainLayer : public TextureSplatReader {
 public:
  using WeightResult = AudioTypes::SurfaceWeight;
  static void Describe(Description& d);

  // How much of each surface lies under that point. Holds until the next call; nothing where no level has a layer.
  static std::span<const WeightResult> GetWeights(const Vector3& worldPosition);

  void OnCreate() override;

 private:
  AudioTypes::Surface _surfaceRed = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceGreen = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceBlue = AudioTypes::Surface::road;
  AudioTypes::Surface _surfaceAlpha = AudioTypes::Surface::road;  // where the picture is clear
  std::array<WeightResult, 4> _cachedresult;
};
