#include "game/core/abstract_line.h"

#include "engine/object/describe.h"

void AbstractLine::Describe(Description& d) { FIELDS(d, AbstractLine, _distanceFromStart, _distanceFromEnd); }

void AbstractLine::SetPositions(const Vector3& start, const Vector3& end) {
  OnSetPositions(MoveTowards(start, end, _distanceFromStart), MoveTowards(end, start, _distanceFromEnd));
}
