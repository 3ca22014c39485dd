// Scrolls the texture of a mesh, by itself or by an offset from other components.
#pragma once

#include <string>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;
class MeshRenderer;

class UVScroll : public Component {
 public:
  static void Describe(Description& d);

  void SetUV(const Vector4& uv);            // scale x, y and offset x, y
  void SetUVOffset(const Vector2& offset);  // multiplied by the speed and added to the material's own

  void OnStart() override { FindRenderer(); }
  void OnFrame() override;

 private:
  bool FindRenderer();  // false, and disables the component, if the material has no such parameter

  float scrollSpeed = 0.1f;  // textures per second
  float _uvScale = 1;
  bool _autoScroll = true;
  std::string _propertyName = "_MainTex_ST";
  float _offset = 0;
  Ref<MeshRenderer> _renderer;
  Vector4 _texOffset;
};
