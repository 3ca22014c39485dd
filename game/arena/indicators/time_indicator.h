// Ring under the player's own car that shows a value which fills or runs out. Derived classes supply the value.
#pragma once

#include "engine/object/component.h"

class Car;
class Description;
class Renderer;

class TimeIndicator : public Component {
 public:
  static void Describe(Description& d);
  virtual float Progress() const { return 0; }  // 0 to 1

  void OnFrame() override;

 protected:
  Ref<Car> _vehicle;

 private:
  Ref<SceneObject> _indicatorObject;
  Ref<Renderer> _indicatorRenderer;
  bool _hideWhenEmpty = false, _hideWhenFull = false;
};
