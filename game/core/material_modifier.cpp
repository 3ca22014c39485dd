/*
 * Writes the chosen overrides into the values of the renderer in _renderer and, with
 * _captureAllChildren, of those found under the object. SetMaterial does this on enabling and
 * after each setter, and OnDisable empties the values again.
 */
#include "game/core/material_modifier.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/texture.h"

REGISTER_TYPE(MaterialModifier)

void MaterialModifier::Describe(Description& d) {
  using M = MaterialModifier;
  FIELDS(d, M, _ignoreTag, _captureAllChildren, _modifyUV, _uvName, _uvCoordsScaleTransform, _modifyColor, _colorName,
         _color, _modifyTexture, _textureName, _texture, _renderer);
}

// The search result is kept, so renderers added later are not noticed. Only an empty result makes
// the next call search again.
const std::vector<Ref<Renderer>>& MaterialModifier::Renderers() {
  if (!_renderers.empty()) return _renderers;
  for (Renderer* renderer : GetObject().FindAllDown<Renderer>(SceneObject::Search::All)) {
    if (_ignoreTag.empty() || renderer->GetObject().Tag() != _ignoreTag) _renderers.push_back(renderer);
  }
  return _renderers;
}

void MaterialModifier::SetMaterial() {
  if (_captureAllChildren) {
    for (auto& renderer : Renderers()) {
      if (renderer) UpdateRenderer(*renderer);
    }
  }
  if (_renderer) UpdateRenderer(*_renderer);
}

void MaterialModifier::UpdateRenderer(Renderer& renderer) {
  // Starting from the renderer's present values keeps the parameters that are not overridden here.
  ShaderParameters values = renderer.Values();
  if (_modifyUV) values.Set(ValueIdOf(_uvName), _uvCoordsScaleTransform);
  if (_modifyColor) values.Set(ValueIdOf(_colorName), _color);
  if (_modifyTexture && _texture) values.Set(ValueIdOf(_textureName), _texture.Get());
  renderer.SetValues(std::move(values));
}

void MaterialModifier::ClearPropertyBlocks() {
  if (!_captureAllChildren) return;
  for (auto& renderer : Renderers()) {
    if (renderer) renderer->SetValues({});
  }
}

void MaterialModifier::OnStart() {
  if (!_renderer) _renderer = GetObject().Find<Renderer>();
}

void MaterialModifier::OnDisable() {
  ClearPropertyBlocks();
  if (_renderer) _renderer->SetValues({});
}
