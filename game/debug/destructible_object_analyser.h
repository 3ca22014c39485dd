// Shows where an arena holds too many loose things: outlines them, from green to red by how many share a cell of a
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
  int _upperLimitOfObjects = 20;  // so many in one cell are red
  int _gridSlices = 5;            // cells to each side
  int _gridSize = 20;             // metres from one line to the next
  int _worldSize = 400;           // length of the lines
};
