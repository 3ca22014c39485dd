#include "game/hud/indicator_grid.h"

#include "engine/object/app.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "game/core/game_settings.h"
#include "game/core/space_utils.h"
#include "game/hud/score_indicator.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

namespace {

// Soon, and unless one of them turns away.
bool IsAboutToHit(const Car& car, const Car& victim) {
  constexpr float Soon = 1.1f, SlowestBlow = 8, Width = 3;  // seconds, metres a second, metres
  const Vector3 way = VectorExtensions::GetXZ(victim.GetTransform().Position() - car.GetTransform().Position());
  const Vector3 velocity = VectorExtensions::GetXZ(car.VelocityVector() - victim.VelocityVector());
  const float speed = Length(velocity), ahead = Dot(way, velocity);
  if (speed < SlowestBlow || ahead <= 0 || ahead > Soon * speed * speed) return false;
  const bool isDriving = Dot(car.VelocityVector(), way) > SlowestBlow / 2 * Length(way);  // else the victim does it
  return isDriving && Length(way - velocity * (ahead / (speed * speed))) < Width;
}

}  // namespace

void IndicatorGrid::OnLateFrame() {
  const Camera* camera = App::Current().Part<Graphics>().MainCamera();
  if (!camera) return;
  for (auto& [cell, group] : _indicatorGroups) group.clear();
  const Car* player = _gameManager.GetLocalPlayerCar();
  for (Car* car : _gameManager.ActiveCars()) {
    ScoreIndicator* indicator = car->Implementation().ScoreIndicator();
    if (!indicator) continue;
    if (player && car != player && IsAboutToHit(*car, *player)) indicator->Warn();
    indicator->worldOffset = {};
    if (indicator->InsideScreen()) continue;
    const Vector3 place = indicator->GetClampedViewPos() * GRID_COUNT;
    _indicatorGroups[{RoundToInt(place.x), RoundToInt(place.y)}].push_back(indicator);
  }

  constexpr float AngleSpacing = 45 * DegreesToRadians;
  const float spacing = GameSettings::Instance()->IndicatorSpacing();
  for (auto& [cell, group] : _indicatorGroups) {
    for (size_t i = 1; i < group.size(); ++i) {
      const Vector3 first = group[0]->GetClampedViewPos();
      // From the middle of the screen on: outwards nobody would see them.
      const float angle = static_cast<float>(i - 1) * AngleSpacing + std::atan2(0.5f - first.x, 0.5f - first.y);
      const Vector3 aside = Vector3{std::sin(angle), std::cos(angle), 0} * spacing;
      group[i]->worldOffset =
          camera->ViewportToWorld(group[i]->GetClampedViewPos() + aside) - group[i]->GetClampedWorldPos();
    }
  }
}
