#include "game/effects/terrain_layer.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(TerrainLayer)

namespace {
PerApp<Ref<TerrainLayer>> newest;
}

void TerrainLayer::Describe(Description& d) {
  TextureSplatReader::Describe(d);
  FIELDS(d, TerrainLayer, _surfaceRed, _surfaceGreen, _surfaceBlue, _surfaceAlpha);
}

void TerrainLayer::OnCreate() {
  TextureSplatReader::OnCreate();
  *newest = this;
}

std::span<const TerrainLayer::WeightResult> TerrainLayer::GetWeights(const Vector3& worldPosition) {
  TerrainLayer* layer = (*newest).Get();
  if (!layer) return {};
  const Vector3 local = layer->GetTransform().InverseTransformPoint(worldPosition);
  const Weights colour = layer->GetWeightsBilinear(local.x + 0.5f, local.z + 0.5f);
  const auto part = [&](int channel) { return static_cast<float>(colour[channel]) / 255; };
  const float clear = 1 - part(3);
  layer->_cachedresult = {{{layer->_surfaceRed, part(0) - clear},
                           {layer->_surfaceGreen, part(1) - clear},
                           {layer->_surfaceBlue, part(2) - clear},
                           {layer->_surfaceAlpha, clear}}};
  return layer->_cachedresult;
}
