// Shader parameters: colours, numbers and textures by name.
#pragma once

#include <string_view>
#include <vector>

#include "engine/math/colour.h"
#include "engine/math/vector.h"
#include "engine/object/ref.h"

class Texture;

// A parameter's name as a small number, the same in the whole process.
using ValueId = int;
ValueId ValueIdOf(std::string_view name);

// Parameters that the shader does not know have no effect.
class ShaderParameters {
 public:
  void Set(ValueId id, float value) { Set(id, Vector4{value, 0, 0, 0}); }
  void Set(ValueId id, const Vector4& value);
  void Set(ValueId id, const Colour& value) { Set(id, Vector4{value.r, value.g, value.b, value.a}); }
  void Set(ValueId id, Texture* value);  // null: plain white
  void Remove(ValueId id);
  void Clear() { _entries.clear(); }
  bool IsEmpty() const { return _entries.empty(); }

  const Vector4* Find(ValueId id) const;  // numbers and colours; a single float is in x
  const Ref<Texture>* FindTexture(ValueId id) const;

 private:
  struct Entry {
    ValueId id;
    bool isTexture;
    Vector4 number;
    Ref<Texture> texture;
  };
  Entry& At(ValueId id);
  std::vector<Entry> _entries;
};
