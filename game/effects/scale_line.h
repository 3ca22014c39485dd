// Stretches a model between two points, along its z axis.
#pragma once

#include "game/core/abstract_line.h"

class ScaleLine : public AbstractLine {
 public:
  static void Describe(Description& d);
  void SetColour(const Colour&) override {}

 protected:
  void OnSetPositions(const Vector3& start, const Vector3& end) override;

 private:
  float _defaultLength = 1;  // of the model
};
