// Detects that the player drags fingers over the screen, as if the game were steered by swiping.
#pragma once

#include <array>
#include <limits>

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "engine/object/event.h"
#include "game/core/value_types.h"

class Description;
struct Touch;

class DragTouchDetector : public Component {
 public:
  static void Describe(Description& d);

  // In inches where the screen's density is known, else in pixels.
  class DragDistance {
   public:
    static void Describe(Description& d);
    float Pixels() const;
    float Inches() const { return _inches; }
    void SetInches(float inches) { _inches = inches; }

   private:
    float _pixels = 300;
    float _inches = 0.5f;
  };

  Event<> OnDragDetected;
  void TriggerDrag();          // counts one drag
  void TriggerNotification();  // raises the event
  void Reset() { _numTriggers = 0; }

  void OnEnable() override { Reset(); }
  void OnFrame() override;

 private:
  struct Finger {
    bool updated = false;
    float age = 0;      // seconds since it went down
    float dragAge = 0;  // seconds of movement without a rest
    float dragDistance = 0;
    Vector2 lastPosition;
    bool triggeredShort = false;
    BufferedAverage averageSpeed{3};
  };
  void Update(Finger& finger, const Touch& touch);

  static constexpr float Never = std::numeric_limits<float>::max();

  DragDistance _minShortDragDistance;                // counts one trigger
  DragDistance _minLongDragDistance;                 // raises the event at once
  float _resetSwipeCountDelay = 5;                   // seconds after which triggers are forgotten
  int _messageRequiredTriggerCount = 3;              // raises the event
  float _maxDistancePerFrameThresholdInches = 0.5f;  // a longer way in one frame is a jump, not a drag
  std::array<Finger, 4> _fingers;
  int _numTriggers = 0;
  float _lastSwipeDetectionTime = Never;
};
