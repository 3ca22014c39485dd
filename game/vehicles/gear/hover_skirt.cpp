#include "game/vehicles/gear/hover_skirt.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "game/core/space_utils.h"

REGISTER_TYPE(HoverSkirt)
REGISTER_TYPE(HovercraftTimeIndicator)

void HoverSkirt::Describe(Description& d) {
  FIELDS(d, HoverSkirt, _collider, _hoverTime, _hoverLayer, _onHover, _onLand);
}

void HovercraftTimeIndicator::Describe(Description& d) {
  TimeIndicator::Describe(d);
  FIELDS(d, HovercraftTimeIndicator, _hoverSkirt);
}

void HoverSkirt::OnEnable() {
  _hoverTimeLeft = _hoverTime;
  Land();
}

void HoverSkirt::OnDisable() {
  _collider->SetEnabled(false);
  _isHoverOnHoverable = false;
}

void HoverSkirt::Land() {
  _collider->SetEnabled(true);
  _isHoverOnHoverable = false;
  _onLand();
}

void HoverSkirt::OnFrame() {
  const bool isOverWater = IsOverWater();
  const float delta = GetApp().clock.Delta();
  if (!isOverWater && !_collider->IsEnabled()) Land();
  if (_isHoverOnHoverable) {
    _hoverTimeLeft = std::max(_hoverTimeLeft - delta, 0.0f);
    if (_hoverTimeLeft == 0) _collider->SetEnabled(false);
    if (!isOverWater) Land();
  } else {
    _hoverTimeLeft = std::min(_hoverTimeLeft + delta, _hoverTime);
    if (!isOverWater) return;
    _isHoverOnHoverable = true;
    _onHover();
  }
}

bool HoverSkirt::IsOverWater() const {
  const Ray down{GetTransform().Position() + Vector3::Up, Vector3::Down, 2, _hoverLayer | PhysicsUtility::GroundMask()};
  RayHit ground;
  return GetApp().Part<Physics>().Raycast(down, ground) && _hoverLayer.Has(ground.collider->GetObject().Layer());
}
