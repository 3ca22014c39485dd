// A shader and its parameters. Renderers share materials.
#pragma once

#include "engine/object/field.h"
#include "engine/render/shader_parameters.h"

enum class Shader {
  Solid,       // lit by the sun, with ambient occlusion
  ClearSolid,  // the same, with transparency
  Flat,        // unlit
  Clear,       // unlit, with transparency; also for letters and pictures of the TextureAtlas
  Glow,        // additive blending
  Water        // solid, with moving caustics
};
inline const EnumMembers& MembersOf(Shader) {
  static const EnumMembers members{{"Solid", 0}, {"ClearSolid", 1}, {"Flat", 2},
                                   {"Clear", 3}, {"Glow", 4},       {"Water", 5}};
  return members;
}

// Written as {"_Color": "#FFD040", "_FlashAmount": 0.5, "_MainTex": "textures/arrow"}.
template <>
struct FieldKind<ShaderParameters> {
  static bool Read(const Value& value, ShaderParameters& field, FieldReader& reader);
  static Value Write(const ShaderParameters& field);
};

// The parameters that shaders know: _Color, _MainTex, _MainTex_ST (scale x, y, offset x, y), _DecalTex (covers painted
// parts and is tinted like them; not on Clear and Glow), _FlashAmount (1: white; -1, on solids: night, in which only
// edges and reflections are visible).
class Material : public Asset {
 public:
  static void Describe(Description& d);

  Shader shader = Shader::Solid;
  ShaderParameters values;
};
