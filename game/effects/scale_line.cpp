#include "game/effects/scale_line.h"

#include "engine/object/describe.h"

REGISTER_TYPE(ScaleLine)

void ScaleLine::Describe(Description& d) {
  AbstractLine::Describe(d);
  FIELDS(d, ScaleLine, _defaultLength);
}

void ScaleLine::OnSetPositions(const Vector3& start, const Vector3& end) {
  Transform& place = GetTransform();
  place.SetPosition(start);
  place.SetForward(end - start);
  Vector3 scale = place.LocalScale();
  scale.z = _defaultLength == 0 ? 1 : Distance(start, end) / _defaultLength;
  place.SetLocalScale(scale);
}
