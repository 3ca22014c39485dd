// Collision layers: the names of the 32 layers, and which of them collide, from the asset "layers". An object's layer
// also decides which cameras see it and which rays hit it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/asset.h"
#include "engine/object/field.h"

class Description;

// A set of layers. Content writes it as a list of names, or "everything".
struct LayerMask {
  uint32_t bits = 0;

  static const LayerMask Everything;
  static constexpr LayerMask Of(int layer) { return {1u << (layer & 31)}; }
  constexpr bool Has(int layer) const { return bits >> (layer & 31) & 1; }
  constexpr bool Meets(LayerMask other) const { return bits & other.bits; }
  constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
  constexpr LayerMask& operator|=(LayerMask other) { return bits |= other.bits, *this; }
  constexpr bool operator==(const LayerMask&) const = default;
};
inline constexpr LayerMask LayerMask::Everything{0xffffffff};

class Layers final : public Asset {
 public:
  static void Describe(Description& d);
  static constexpr const char* ContentPath = "layers";

  // Unknown names give -1, and no bit in a mask.
  int Number(std::string_view name) const;
  LayerMask Mask(std::initializer_list<std::string_view> names) const;
  const std::string& Name(int number) const;  // empty for a number that is not in use

  bool Touch(int a, int b) const { return _touched[a & 31].Has(b); }
  LayerMask TouchedBy(int layer) const { return _touched[layer & 31]; }

  void OnLoaded() override;

 private:
  struct Layer {
    static void Describe(Description& d);
    int number = 0;
    std::string name;
    std::vector<std::string> touches;  // each pair is listed once, on either side
  };

  std::vector<Layer> _layers;
  std::string _names[32] = {"Default"};
  LayerMask _touched[32] = {LayerMask::Of(0)};
};

template <>
struct FieldKind<LayerMask> {
  static bool Read(const Value& value, LayerMask& field, FieldReader& reader);
  static Value Write(const LayerMask& field) { return Value(static_cast<int64_t>(field.bits)); }
};
