// Base class of images, texts and click areas on a canvas. An element fills the RectTransform of its object.
#pragma once

#include "engine/math/colour.h"
#include "engine/object/component.h"

class CanvasPainter;
class RectTransform;

class ScreenElement : public Component {
 public:
  static void Describe(Description& d);

  bool takesHits = true;  // otherwise pointers reach what is behind it

  const Colour& GetColour() const { return _colour; }
  void SetColour(const Colour& colour);

  RectTransform* Rectangle() const;  // null: it is neither drawn nor hit

  void OnEnable() override;
  void OnDisable() override;

 protected:
  friend class Canvas;
  virtual void Draw(CanvasPainter&) {}
  void LooksNew() const;        // call after each visible change, or it will not be redrawn
  void TakesOtherRoom() const;  // call after each change of its preferred size

 private:
  Colour _colour = Colour::White;
  mutable int _changes = 0;
  mutable RectTransform* _rectangle = nullptr;  // of the same object; cached
};

// An invisible element that takes hits.
class ClickArea : public ScreenElement {
 public:
  static void Describe(Description& d);
};
