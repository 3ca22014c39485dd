// Draws the line with the engine's line renderer on the same object.
#pragma once

#include "engine/render/line_renderer.h"
#include "game/core/abstract_line.h"

class LineRendererLine : public AbstractLine {
 public:
  void SetColour(const Colour& colour) override;
  void OnCreate() override;

 protected:
  void OnSetPositions(const Vector3& start, const Vector3& end) override;

 private:
  Ref<LineRenderer> _lineRenderer;
};
