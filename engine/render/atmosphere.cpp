#include "engine/render/atmosphere.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/graphics.h"

void Atmosphere::Describe(Description& d) {
  using A = Atmosphere;
  FIELDS(d, A, palette, sunAngles, sun, ambient, bounce, backdropTop, backdropBottom, hazeTop, hazeBottom, hazeNear,
         hazeFar, polish);
}
REGISTER_TYPE(Atmosphere)

void Atmosphere::OnEnable() {
  Graphics& graphics = GetApp().Part<Graphics>();
  graphics._atmospheres.push_back(this);
  if (!_isCameras) ++graphics._atmosphereChanges;
}

void Atmosphere::OnDisable() {
  Graphics& graphics = GetApp().Part<Graphics>();
  std::erase(graphics._atmospheres, this);
  if (!_isCameras) ++graphics._atmosphereChanges;
}
