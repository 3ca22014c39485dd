// What is seen or touched on a canvas: it fills the RectTransform of its object. Base of images, texts and click areas.
#pragma once

#include "engine/object/component.h"

class DrawList;
class RectTransform;

class ScreenElement : public Component {
 public:
  static void Describe(Description& d);

  bool takesHits = true;  // else pointers reach what lies behind it

  RectTransform* Rectangle() const;  // none: it is neither drawn nor hit

 protected:
  friend class Canvas;
  virtual void Collect(DrawList&) {}  // adds what is to be drawn in this frame; the canvas orders it

 private:
  mutable RectTransform* _rectangle = nullptr;  // of the same object, once found
};
