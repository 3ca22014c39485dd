#include "game/hud/arrow_obstacle.h"

#include <algorithm>
#include <vector>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"

void ArrowObstacle::Describe(Description& d) { d.ForShow(); }
REGISTER_TYPE(ArrowObstacle)

namespace {
PerApp<std::vector<ArrowObstacle*>> obstacles;
}

void ArrowObstacle::OnEnable() { obstacles->push_back(this); }
void ArrowObstacle::OnDisable() { std::erase(*obstacles, this); }

Vector3 ArrowObstacle::StopBefore(Vector3 place) {
  for (const ArrowObstacle* obstacle : *obstacles) place = obstacle->Stop(place);
  return place;
}

void ArrowObstacle::OnLateFrame() {
  constexpr float HalfArrow = 0.055f;  // fraction of the screen's shorter side
  const auto* rectangle = GetObject().Find<RectTransform>();
  const auto* canvas = GetObject().FindUp<Canvas>();
  if (!rectangle || !canvas || !canvas->camera) return;
  const Camera& camera = *canvas->camera;
  const float aspect = camera.Aspect(), up = HalfArrow * std::min(aspect, 1.0f);
  const Vector2 min = rectangle->Min(), max = min + rectangle->Size();
  _from = camera.WorldToViewport(GetTransform().TransformPoint({min.x, min.y, 0})) - Vector3{up / aspect, up, 0};
  _to = camera.WorldToViewport(GetTransform().TransformPoint({max.x, max.y, 0})) + Vector3{up / aspect, up, 0};
}

Vector3 ArrowObstacle::Stop(const Vector3& place) const {
  if (place.x <= _from.x || place.x >= _to.x || place.y <= _from.y || place.y >= _to.y) return place;
  // Slab method: the line from the middle of the screen enters the rectangle at the later one of two intersections.
  const Vector3 middle{0.5f, 0.5f, place.z}, way = place - middle;
  const float side = way.x == 0 ? 0 : ((way.x > 0 ? _from.x : _to.x) - middle.x) / way.x;
  const float end = way.y == 0 ? 0 : ((way.y > 0 ? _from.y : _to.y) - middle.y) / way.y;
  return middle + way * Clamp01(std::max(side, end));
}
