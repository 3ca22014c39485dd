// All enabled canvases of one App. A part of the App.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/render/mesh.h"

class App;
class Canvas;
class SceneObject;

class Canvases {
 public:
  explicit Canvases(App& app);

  // The objects of all elements that take hits at a point of the screen, topmost first.
  std::vector<SceneObject*> HitsAt(const Vector2& screenPoint) const;

 private:
  friend class Canvas;
  friend class Image;
  std::vector<Canvas*> _all;
  Mesh _square;  // from (0, 0) to (1, 1); images share it, so that many are drawn at once
};
