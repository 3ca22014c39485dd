#include "game/hud/arrow_obstacle.h"

#include <algorithm>
#include <vector>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"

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

Vector3 ArrowObstacle::Stop(const Vector3& place) const {
  constexpr float HalfArrow = 0.055f;  // as a part of the screen's short side
  const auto* rectangle = GetObject().Find<RectTransform>();
  const auto* canvas = GetObject().FindUp<Canvas>();
  if (!rectangle || !canvas || !canvas->camera) return place;
  const float aspect = canvas->camera->Aspect(), up = HalfArrow * std::min(aspect, 1.0f);
  const Vector3 margin{up / aspect, up, 0};
  auto seen = [&](const Vector2& corner) {
    return canvas->camera->WorldToViewport(GetTransform().TransformPoint({corner.x, corner.y, 0}));
  };
  const Vector3 from = seen(rectangle->Min()) - margin, to = seen(rectangle->Min() + rectangle->Size()) + margin;
  if (place.x <= from.x || place.x >= to.x || place.y <= from.y || place.y >= to.y) return place;
  // On its way it comes between the sides, and between bottom and top: the later one of these is where it meets it.
  const Vector3 middle{0.5f, 0.5f, place.z}, way = place - middle;
  const float side = way.x == 0 ? 0 : ((way.x > 0 ? from.x : to.x) - middle.x) / way.x;
  const float end = way.y == 0 ? 0 : ((way.y > 0 ? from.y : to.y) - middle.y) / way.y;
  return middle + way * Clamp01(std::max(side, end));
}
