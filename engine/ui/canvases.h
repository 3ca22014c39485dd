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

  // Numbers that rise with each change: of anything that can be seen, and of sizes and places alone.
  int Looks() const { return _looks; }
  int Sizes() const { return _sizes; }
  void CountLook() { ++_looks; }
  void CountSize() { ++_sizes, ++_looks; }

 private:
  friend class Canvas;
  friend class RectTransform;
  std::vector<Canvas*> _all;
  int _looks = 1, _sizes = 1;
  bool _isPlacing = false;  // moves are its own
};
