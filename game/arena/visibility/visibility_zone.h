// Hides scenery that would stand between the camera and the player's car while the car is in an area, given by its
// outline. It must not be on an object that it hides.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;
class Renderer;

class VisibilityZone : public Component {
 public:
  static void Describe(Description& d);

  void OnStart() override;
  void OnFrame() override;

 private:
  bool Covers(const Vector3& place) const;
  Routine ShowScenery();

  Ref<Renderer> _renderer;
  Ref<SceneObject> _rootObject;
  std::vector<Vector2> _points;  // corners of the outline in the world (x, z), in order

  std::vector<int> _triangles;  // three corner indices each
  bool _isVisible = false;      // keeps its last value while the player has no car
};
