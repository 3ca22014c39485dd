// What is seen or touched on a canvas: it fills the RectTransform of its object. Base of images, texts and click areas.
#pragma once

#include "engine/math/colour.h"
#include "engine/object/component.h"

class CanvasPainter;
class RectTransform;

class ScreenElement : public Component {
 public:
  static void Describe(Description& d);

  bool takesHits = true;  // else pointers reach what lies behind it

  const Colour& GetColour() const { return _colour; }
  void SetColour(const Colour& colour);

  RectTransform* Rectangle() const;  // none: it is neither drawn nor hit

  void OnEnable() override;
  void OnDisable() override;

 protected:
  friend class Canvas;
  virtual void Draw(CanvasPainter&) {}
  void LooksNew() const;        // to be called after each change that can be seen: without one nothing is drawn anew
  void TakesOtherRoom() const;  // likewise after one of its size

 private:
  Colour _colour = Colour::White;
  mutable int _changes = 0;
  mutable RectTransform* _rectangle = nullptr;  // of the same object, once found
};

// Takes hits where nothing is to be seen.
class ClickArea : public ScreenElement {
 public:
  static void Describe(Description& d);
};
