#include "game/arena/visibility/visibility_zone.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/renderer.h"
#include "game/core/space_utils.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(VisibilityZone)

void VisibilityZone::Describe(Description& d) { FIELDS(d, VisibilityZone, _renderer, _rootObject, _points); }

void VisibilityZone::OnStart() {
  _triangles = EarClip::Triangulate(_points);
  Start(ShowScenery());
}

Routine VisibilityZone::ShowScenery() {
  for (;;) {
    if (_renderer) _renderer->SetEnabled(_isVisible);
    if (_rootObject) _rootObject->SetActive(_isVisible);
    co_await Seconds(0.5);
  }
}

void VisibilityZone::OnFrame() {
  const GameManager* manager = GameManager::Instance();
  if (!manager) return;
  for (const Car* car : manager->ActiveCars()) {
    if (car->IsLocalPlayer()) _isVisible = !Covers(car->GetTransform().Position());
  }
}

bool VisibilityZone::Covers(const Vector3& place) const {
  const Vector2 point = VectorExtensions::GetXZVec2(place);
  for (size_t i = 0; i + 2 < _triangles.size(); i += 3) {
    const Vector2 a = _points[_triangles[i]], b = _points[_triangles[i + 1]], c = _points[_triangles[i + 2]];
    const auto area = [](const Vector2& p, const Vector2& q, const Vector2& r) {
      return (p.x - r.x) * (q.y - r.y) - (p.y - r.y) * (q.x - r.x);
    };
    const float whole = area(a, b, c);
    if (whole != 0 && area(b, c, point) / whole >= 0 && area(c, a, point) / whole >= 0 &&
        area(a, b, point) / whole >= 0) {
      return true;
    }
  }
  return false;
}
