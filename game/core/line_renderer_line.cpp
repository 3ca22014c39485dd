/*
 * Passes both ends and a single colour on to the LineRenderer that OnCreate looks up, so OnCreate
 * must run before the other methods.
 */
#include "game/core/line_renderer_line.h"

#include "engine/object/describe.h"

REGISTER_TYPE(LineRendererLine)

void LineRendererLine::OnCreate() { _lineRenderer = GetObject().Find<LineRenderer>(); }
void LineRendererLine::SetColour(const Colour& colour) { _lineRenderer->SetColours(colour, colour); }

void LineRendererLine::OnSetPositions(const Vector3& start, const Vector3& end) {
  const Vector3 points[] = {start, end};
  _lineRenderer->SetPoints(points);
}
