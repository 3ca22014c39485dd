#include "game/ui_framework/ui_renderer_bindings.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/render/texture.h"
#include "game/core/string_extensions.h"

REGISTER_TYPE(UIShaderPropertyBinding)
REGISTER_TYPE(UIMaterialBinding)

namespace {
bool IsBelow(const SceneObject& object, const SceneObject& one) {
  const SceneObject* above = &one;
  while (above && above != &object) above = above->Parent();
  return above;
}
}  // namespace

const std::vector<Ref<MeshRenderer>>& GatheredRenderers::Get(const SceneObject& object,
                                                             const std::vector<std::string>& ignoreFilter) {
  // Inactive objects are not notified when their children change, so their cache is not used.
  auto isThere = [&](const Ref<MeshRenderer>& one) { return one && IsBelow(object, one->GetObject()); };
  const bool isKnown = object.IsActiveInScene() && std::all_of(_renderers.begin(), _renderers.end(), isThere);
  if (isKnown && !_renderers.empty()) return _renderers;
  _renderers.clear();
  for (MeshRenderer* renderer : object.FindAllDown<MeshRenderer>(SceneObject::Search::All)) {
    const SceneObject& owner = renderer->GetObject();
    const bool isIgnored = owner.Tag() == "ignore" ||
                           std::any_of(ignoreFilter.begin(), ignoreFilter.end(),
                                       [&](const std::string& part) { return FastContains(owner.Name(), part); });
    if (!isIgnored) _renderers.emplace_back(renderer);
  }
  return _renderers;
}

// ---- Values of shaders

void UIShaderPropertyBinding::Describe(Description& d) {
  UIBaseBinding::Describe(d);
  FIELDS(d, UIShaderPropertyBinding, _renderer, _multiple, _ignoreFilter, _propertyNameColor, _propertyNameTexture,
         _propertyNameFloat);
}

void UIShaderPropertyBinding::Assign(const OfferedProperty& property) {
  using T = UIShaderPropertyBinding;
  property.Show(this, &T::ApplyColour) || property.Show(this, &T::ApplyTexture) || property.Show(this, &T::ApplyFloat);
}

void UIShaderPropertyBinding::AssignGetter(const OfferedProperty& property) {
  using T = UIShaderPropertyBinding;
  property.Tell(this, &T::GetColour) || property.Tell(this, &T::GetTexture) ||
      property.Tell(this, &T::GetFloatProperty);
}

MeshRenderer* UIShaderPropertyBinding::SingleRenderer() const {
  if (_renderer) return _renderer.Get();
  _renderer = GetObject().FindDown<MeshRenderer>();
  const Material* material = _renderer ? _renderer->GetMaterial() : nullptr;
  const Vector4* own = material ? material->values.Find(ValueIdOf(_propertyNameColor)) : nullptr;
  if (own) _cachedColor = {own->x, own->y, own->z, own->w};
  return _renderer.Get();
}

template <class T>
bool UIShaderPropertyBinding::Set(const std::string& name, const T& value) {
  auto set = [&](MeshRenderer& renderer) {
    _propertyBlock = renderer.Values();
    _propertyBlock.Set(ValueIdOf(name), value);
    renderer.SetValues(_propertyBlock);
  };
  if (_multiple) {
    for (const Ref<MeshRenderer>& renderer : _renderers.Get(GetObject(), _ignoreFilter)) {
      if (renderer) set(*renderer);
    }
    return true;
  }
  MeshRenderer* renderer = SingleRenderer();
  if (renderer) set(*renderer);
  return renderer;
}

void UIShaderPropertyBinding::ApplyColour(const Colour& value) {
  if (!Set(_propertyNameColor, value)) _queuedColor = value;
}
void UIShaderPropertyBinding::ApplyTexture(const Ref<Texture>& value) {
  if (!Set(_propertyNameTexture, value.Get())) _queuedTexture = value;
}
void UIShaderPropertyBinding::ApplyFloat(float value) {
  if (!Set(_propertyNameFloat, value)) _queuedFloat = value;
}

void UIShaderPropertyBinding::OnEnable() {
  if (const auto colour = std::exchange(_queuedColor, {})) ApplyColour(*colour);
  if (const auto texture = std::exchange(_queuedTexture, {})) ApplyTexture(*texture);
  if (const auto number = std::exchange(_queuedFloat, {})) ApplyFloat(*number);
}

Colour UIShaderPropertyBinding::GetColour() const {
  if (!_multiple) SingleRenderer();
  return _cachedColor;
}
Ref<Texture> UIShaderPropertyBinding::GetTexture() const {
  const Ref<Texture>* found = _propertyBlock.FindTexture(ValueIdOf(_propertyNameTexture));
  return found ? *found : nullptr;
}
float UIShaderPropertyBinding::GetFloatProperty() const {
  const Vector4* found = _propertyBlock.Find(ValueIdOf(_propertyNameFloat));
  return found ? found->x : 0;
}

// ---- Materials

void UIMaterialBinding::Describe(Description& d) {
  UIBaseBinding::Describe(d);
  FIELDS(d, UIMaterialBinding, _materialList, _ignoreFilter);
}

void UIMaterialBinding::Assign(const OfferedProperty& property) {
  property.Show(this, &UIMaterialBinding::Apply) || property.Show(this, &UIMaterialBinding::ApplyIndex);
}

void UIMaterialBinding::Apply(const Ref<Material>& material) {
  for (const Ref<MeshRenderer>& renderer : _renderers.Get(GetObject(), _ignoreFilter)) {
    if (renderer) renderer->SetMaterial(material.Get());
  }
}

void UIMaterialBinding::ApplyIndex(int index) {
  if (index >= 0 && index < static_cast<int>(_materialList.size())) return Apply(_materialList[index]);
  GetApp().log.Warning("Setting invalid material index " + std::to_string(index), GetObject().Name());
}
