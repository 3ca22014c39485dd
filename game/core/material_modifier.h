// Overrides shader parameters of single renderers, without changing the materials that they share.
#pragma once

#include <string>
#include <vector>

#include "engine/render/renderer.h"
#include "engine/render/shader_parameters.h"

class Description;

class MaterialModifier : public Component {
 public:
  static void Describe(Description& d);

  void SetModifyUV(bool on) { Set(_modifyUV, on); }
  void SetModifyColor(bool on) { Set(_modifyColor, on); }
  void SetModifyTexture(bool on) { Set(_modifyTexture, on); }
  void SetTexture(Ref<Texture> texture) { Set(_texture, std::move(texture)); }
  void SetColor(const Colour& color) { Set(_color, color); }
  void SetUVCoordsScaleTransform(const Vector4& scaleAndOffset) { Set(_uvCoordsScaleTransform, scaleAndOffset); }

  void SetMaterial();  // writes the values to all renderers concerned
  void UpdateRenderer(Renderer& renderer);
  void ClearPropertyBlocks();
  // Under the object, inactive ones included, without those that carry the ignored tag.
  const std::vector<Ref<Renderer>>& Renderers();

  void OnEnable() override { SetMaterial(); }
  void OnStart() override;
  void OnDisable() override;

 private:
  template <class T>
  void Set(T& field, T value) {
    field = std::move(value);
    SetMaterial();
  }

  std::vector<Ref<Renderer>> _renderers;
  std::string _ignoreTag;
  bool _captureAllChildren = false;
  bool _modifyUV = false;
  std::string _uvName = "_MainTex_ST";
  Vector4 _uvCoordsScaleTransform{1, 1, 0, 0};
  bool _modifyColor = false;
  std::string _colorName = "_Color";
  Colour _color = Colour::White;
  bool _modifyTexture = false;
  std::string _textureName = "_MainTex";
  Ref<Texture> _texture;
  Ref<Renderer> _renderer;  // null: OnStart takes the one on this object
};
