// Shows where an arena has too many loose objects: outlines them from green to red, by the number in the same cell of a
// grid.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Collider;
class Description;

class DestructibleObjectAnalyser : public Component {
 public:
  static void Describe(Description& d);
  void OnLateFrame() override;

 private:
  void DrawGrid();
  void DrawCell(const Vector3& centre, const std::vector<Collider*>& all);

  bool _on = false;
  int _upperLimitOfObjects = 20;  // number per cell that is shown in red
  int _gridSlices = 5;            // cells to each side of the centre
  int _gridSize = 20;             // metres between two lines
  int _worldSize = 400;           // length of the lines
};
