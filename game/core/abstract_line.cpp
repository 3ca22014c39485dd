#include "game/core/abstract_line.h"

#include "engine/object/describe.h"

void AbstractLine::Describe(Description& d) {
  d.Field("_distanceFromStart", &AbstractLine::_distanceFromStart)
      .Field("_distanceFromEnd", &AbstractLine::_distanceFromEnd);
}

void AbstractLine::SetPositions(const Vector3& start, const Vector3& end) {
  OnSetPositions(MoveTowards(start, end, _distanceFromStart), MoveTowards(end, start, _distanceFromEnd));
}
