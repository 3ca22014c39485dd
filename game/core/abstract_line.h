// Draws a line between two points, in whatever form a derived class has for it.
#pragma once

#include "engine/math/colour.h"
#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;

class AbstractLine : public Component {
 public:
  static void Describe(Description& d);

  void SetPositions(const Vector3& start, const Vector3& end);
  virtual void SetColour(const Colour& colour) = 0;

 protected:
  virtual void OnSetPositions(const Vector3& start, const Vector3& end) = 0;

 private:
  float _distanceFromStart = 0;  // metres that stay free at the ends
  float _distanceFromEnd = 0;
};
