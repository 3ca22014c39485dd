#include "game/effects/blob_shadows.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"

REGISTER_TYPE(RenderBlobShadows)
REGISTER_TYPE(SetMapProperties)

namespace {

PerApp<Ref<SetMapProperties>> map;  // the one created last

void SetShadowMap(Texture* texture) {
  App::Current().Part<Graphics>().SetGlobal(ValueIdOf("_BakedShadowMap"), texture);
}

}  // namespace

void RenderBlobShadows::Describe(Description&) {}
void RenderBlobShadows::Toggle(bool) {}
void RenderBlobShadows::Set() {}
void RenderBlobShadows::Clear() {}

void SetMapProperties::Describe(Description& d) {
  d.Field("_shadowMap", &SetMapProperties::_shadowMap).Field("_uvSettings", &SetMapProperties::_uvSettings);
}

void SetMapProperties::OnCreate() { *map = this; }

void SetMapProperties::Set() {
  if (!*map) return;
  SetShadowMap((*map)->_shadowMap.Get());
  App::Current().Part<Graphics>().SetGlobal(ValueIdOf("_BakedShadowMap_ST"), (*map)->_uvSettings);
}

void SetMapProperties::Clear() { SetShadowMap(nullptr); }
