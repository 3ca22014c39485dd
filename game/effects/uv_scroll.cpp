#include "game/effects/uv_scroll.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"

REGISTER_TYPE(UVScroll)

void UVScroll::Describe(Description& d) {
  FIELDS(d, UVScroll, scrollSpeed, _uvScale, _autoScroll, _propertyName);
  d.ForShow();
}

bool UVScroll::FindRenderer() {
  if (_renderer) return true;
  _renderer = GetObject().Find<MeshRenderer>();
  const Material* material = _renderer ? _renderer->GetMaterial() : nullptr;
  const Vector4* own = material ? material->values.Find(ValueIdOf(_propertyName)) : nullptr;
  if (own) {
    _texOffset = *own;
    return true;
  }
  GetApp().log.Warning("Material property " + _propertyName + " does not exist on this object", GetObject().Name());
  _renderer = nullptr;
  SetEnabled(false);
  return false;
}

void UVScroll::SetUV(const Vector4& uv) {
  if (!IsActiveAndEnabled() || !FindRenderer()) return;
  ShaderParameters values = _renderer->Values();
  values.Set(ValueIdOf(_propertyName), uv);
  _renderer->SetValues(std::move(values));
}

void UVScroll::SetUVOffset(const Vector2& offset) {
  if (!IsActiveAndEnabled() || !FindRenderer()) return;
  const Vector2 shift = Vector2{_texOffset.z, _texOffset.w} + offset * scrollSpeed;
  SetUV({_texOffset.x, _texOffset.y, shift.x, shift.y});
}

void UVScroll::OnFrame() {
  if (!_autoScroll || !FindRenderer()) return;
  _offset = Repeat(_offset + GetApp().clock.Delta() * scrollSpeed, 1);
  SetUV({_texOffset.x * _uvScale, _texOffset.y * _uvScale, _texOffset.z + _offset, _texOffset.w});
}
