#include "game/effects/steady_size.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/ui/canvas.h"

REGISTER_TYPE(SteadySize)
REGISTER_TYPE(CanvasSize)

void SteadySize::Describe(Description& d) { d.Order({.late = 20}); }  // after the camera has moved

float SteadySize::On(const Camera& camera) {
  constexpr float UsualView = 26;  // metres across the screen's short side
  const float height = Distance(camera.ViewportToWorld({0, 0, 1}), camera.ViewportToWorld({0, 1, 1}));
  return height * std::min(camera.Aspect(), 1.0f) / UsualView;
}

void SteadySize::OnLateFrame() {
  const Camera* camera = GetApp().Part<Graphics>().MainCamera();
  if (camera) GetTransform().SetLocalScale(Vector3::One * On(*camera));
}

void CanvasSize::Describe(Description& d) { d.ForShow(); }

void CanvasSize::OnLateFrame() {
  constexpr float UsualUnit = 10.0f / 640;  // size of the canvas's unit in metres
  const Canvas* canvas = GetApp().Objects().FindFirst<Canvas>();
  if (canvas) GetTransform().SetLocalScale(canvas->GetTransform().Scale() / UsualUnit);
}
