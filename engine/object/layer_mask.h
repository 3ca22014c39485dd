// A set of the 32 layers that scene objects stand on. Their names are kept by Layers (engine/content/layers.h).
#pragma once

#include <cstdint>

struct LayerMask {
  uint32_t bits = 0;

  static constexpr LayerMask Of(int layer) { return {1u << layer}; }
  static const LayerMask None, All;

  constexpr bool Has(int layer) const { return bits >> layer & 1; }
  constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
  constexpr LayerMask operator&(LayerMask other) const { return {bits & other.bits}; }
  constexpr LayerMask operator~() const { return {~bits}; }
  bool operator==(const LayerMask&) const = default;
};

inline constexpr LayerMask LayerMask::None{0}, LayerMask::All{~0u};
