// Bindings that change the look of all models at and below their object. Materials stay shared.
#pragma once

#include <optional>

#include "engine/math/colour.h"
#include "engine/render/shader_parameters.h"
#include "game/ui_framework/ui_base_binding.h"

class Material;
class MeshRenderer;
class Texture;

// Caches its descendants, and must be told when they change.
class IChildCache {
 public:
  virtual ~IChildCache() = default;
  virtual void OnTransformChildrenChanged() = 0;
};

// The mesh renderers below an object, except those that are tagged "ignore" or named in the filter.
class GatheredRenderers {
 public:
  const std::vector<Ref<MeshRenderer>>& Get(const SceneObject& object, const std::vector<std::string>& ignoreFilter);
  void Clear() { _renderers.clear(); }

 private:
  std::vector<Ref<MeshRenderer>> _renderers;
};

// Sets one shader parameter: a colour, a texture or a number.
class UIShaderPropertyBinding : public UIBaseBinding, public IChildCache {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;
  void OnEnable() override;
  void OnChildrenChanged() override { OnTransformChildrenChanged(); }
  void OnTransformChildrenChanged() override { _renderers.Clear(); }

 private:
  void ApplyColour(const Colour& value);
  void ApplyTexture(const Ref<Texture>& value);
  void ApplyFloat(float value);
  Colour GetColour() const;  // that of the material, without what was set here
  Ref<Texture> GetTexture() const;
  float GetFloatProperty() const;
  template <class T>
  bool Set(const std::string& name, const T& value);  // false if there is no renderer yet
  MeshRenderer* SingleRenderer() const;

  mutable Ref<MeshRenderer> _renderer;  // null: the first one below
  bool _multiple = false;               // all of them instead
  std::string _propertyNameColor = "_Color", _propertyNameTexture = "_MainTex", _propertyNameFloat = "_Property";
  std::vector<std::string> _ignoreFilter;
  mutable Colour _cachedColor = Colour::White;
  ShaderParameters _propertyBlock;  // after the last change
  GatheredRenderers _renderers;
  // Values that were set before there was a renderer.
  std::optional<Colour> _queuedColor;
  std::optional<Ref<Texture>> _queuedTexture;
  std::optional<float> _queuedFloat;
};

class UIMaterialBinding : public UIBaseBinding, public IChildCache {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void OnChildrenChanged() override { OnTransformChildrenChanged(); }
  void OnTransformChildrenChanged() override { _renderers.Clear(); }

 private:
  void Apply(const Ref<Material>& material);
  void ApplyIndex(int index);

  std::vector<Ref<Material>> _materialList;
  std::vector<std::string> _ignoreFilter;
  GatheredRenderers _renderers;
};
