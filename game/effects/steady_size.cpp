#include "game/effects/steady_size.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"

REGISTER_TYPE(SteadySize)

void SteadySize::Describe(Description& d) { d.Order({.late = 20}); }  // when the camera stands

float SteadySize::On(const Camera& camera) {
  constexpr float UsualView = 26;  // metres across the screen's short side
  const float height = Distance(camera.ViewportToWorld({0, 0, 1}), camera.ViewportToWorld({0, 1, 1}));
  return height * std::min(camera.Aspect(), 1.0f) / UsualView;
}

void SteadySize::OnLateFrame() {
  const Camera* camera = GetApp().Part<Graphics>().MainCamera();
  if (camera) GetTransform().SetLocalScale(Vector3::One * On(*camera));
}
