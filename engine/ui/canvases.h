// All enabled canvases of one App, and what has changed on them. A part of the App.
#pragma once

#include <vector>

#include "engine/math/vector.h"

class App;
class Canvas;
class SceneObject;

class Canvases {
 public:
  explicit Canvases(App& app);

  // The objects of all elements that take hits at a point of the screen, topmost first.
  std::vector<SceneObject*> HitsAt(const Vector2& screenPoint) const;

  // Change counters: of sizes and positions, of which elements are visible, and of everything visible. Each includes
  // the ones before it.
  int Sizes() const { return _sizes; }
  int Elements() const { return _elements; }
  int Looks() const { return _looks; }
  void CountSize() { ++_sizes, CountElement(); }
  void CountElement() { ++_elements, CountLook(); }
  void CountLook() { ++_looks; }

 private:
  friend class Canvas;
  friend class RectTransform;
  std::vector<Canvas*> _all;
  int _sizes = 1, _elements = 1, _looks = 1;
  bool _isPlacing = false;  // moved transforms are the layout's own doing
};
