// Shows the player something of his own car that fills or runs out, on a ring under it. Kinds differ in what.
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
