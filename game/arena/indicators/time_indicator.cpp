#include "game/arena/indicators/time_indicator.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/renderer.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(TimeIndicator)

namespace {
constexpr float Heading = 270;  // fixed, whichever way the car points
}

void TimeIndicator::Describe(Description& d) {
  FIELDS(d, TimeIndicator, _indicatorObject, _indicatorRenderer, _vehicle, _hideWhenEmpty, _hideWhenFull);
}

void TimeIndicator::OnFrame() {
  if (!_indicatorObject || !_indicatorObject->IsActiveInScene()) return;
  const GameManager* manager = GameManager::Instance();
  if (!_vehicle || !manager || manager->CurrentPlayerCar() != _vehicle.Get()) return _indicatorObject->SetActive(false);
  const float progress = Progress();
  _indicatorObject->GetTransform().SetEulerAngles({0, Heading, 0});
  static const ValueId place = ValueIdOf("_MainTex_ST");
  ShaderParameters values = _indicatorRenderer->Values();
  values.Set(place, Vector4{1, 1, 0, progress});
  _indicatorRenderer->SetValues(std::move(values));
  _indicatorRenderer->SetEnabled(!(progress == 1 && _hideWhenFull) && !(progress == 0 && _hideWhenEmpty));
}
