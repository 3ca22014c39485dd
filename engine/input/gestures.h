// What fingers do on the screen, from their touching to their leaving. A part of the App; the mouse is a finger too.
#pragma once

#include <array>

#include "engine/math/vector.h"
#include "engine/object/event.h"

class App;
class Input;
class Screen;

struct Finger {
  int index = 0;                   // the lowest that was free
  Vector2 position, lastPosition;  // in pixels; now, and in the frame before
  Vector2 startPosition;
  Vector2 scaledMovement;  // since it went down, as on a screen of 200 dots per inch
  float age = 0;           // seconds since it went down
  bool startedOverElements = false;
  bool isOverElements = false;
  bool swiped = false;  // it has left with a flick

  Vector2 Movement() const { return position - startPosition; }  // since it went down
};

class Gestures {
 public:
  explicit Gestures(App& app);

  // Told in each frame before all frame calls.
  Event<const Finger&> OnFingerDown, OnFingerSet /* as long as it touches */, OnFingerUp, OnFingerSwipe /* after up */;

  int FingerCount() const;                                          // on the screen now
  float ScalingFactor() const;                                      // of movements, from pixels
  static constexpr float SwipeSeconds = 0.25f, SwipeDistance = 50;  // at the most, and at least, scaled

 private:
  void Update();

  App& _app;
  Input& _input;
  Screen& _screen;
  std::array<Finger, 16> _fingers;
};
