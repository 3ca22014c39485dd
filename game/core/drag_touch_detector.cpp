#include "game/core/drag_touch_detector.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/screen_utils.h"

REGISTER_TYPE(DragTouchDetector)

void DragTouchDetector::DragDistance::Describe(Description& d) { FIELDS(d, DragDistance, _pixels, _inches); }

float DragTouchDetector::DragDistance::Pixels() const {
  const float dpi = ScreenUtils::GetRealDpi();
  return dpi > 0 ? _inches * dpi : _pixels;
}

void DragTouchDetector::Describe(Description& d) {
  using D = DragTouchDetector;
  FIELDS(d, D, _minShortDragDistance, _minLongDragDistance, _resetSwipeCountDelay, _messageRequiredTriggerCount,
         _maxDistancePerFrameThresholdInches);
}

void DragTouchDetector::TriggerDrag() {
  _lastSwipeDetectionTime = static_cast<float>(GetApp().clock.RealNow());
  ++_numTriggers;
}

void DragTouchDetector::TriggerNotification() {
  Reset();
  OnDragDetected();
}

void DragTouchDetector::OnFrame() {
  for (const Touch& touch : GetApp().Part<Input>().Touches()) {
    if (touch.finger < static_cast<int>(_fingers.size())) Update(_fingers[touch.finger], touch);
  }
  for (Finger& finger : _fingers) {
    if (!finger.updated && finger.age > 0) finger = Finger();
    finger.updated = false;
  }
  if (_numTriggers >= _messageRequiredTriggerCount) TriggerNotification();
  if (GetApp().clock.RealNow() - _lastSwipeDetectionTime > _resetSwipeCountDelay) {
    Reset();
    _lastSwipeDetectionTime = Never;
  }
}

void DragTouchDetector::Update(Finger& finger, const Touch& touch) {
  const float delta = GetApp().clock.UnscaledDelta();
  finger.updated = true;
  if (finger.age <= 0) finger.lastPosition = touch.position;
  finger.age += delta;
  const float step = Distance(finger.lastPosition, touch.position);
  finger.lastPosition = touch.position;
  if (finger.averageSpeed.GetAverage(step) > 0) {
    finger.dragAge += delta;
    if (step < ScreenUtils::GetRealDpi() * _maxDistancePerFrameThresholdInches) finger.dragDistance += step;
  } else {
    finger.dragAge = finger.dragDistance = 0;
    finger.triggeredShort = false;
  }
  if (finger.dragDistance > _minShortDragDistance.Pixels() && !finger.triggeredShort) {
    finger.triggeredShort = true;
    TriggerDrag();
  }
  if (finger.dragDistance > _minLongDragDistance.Pixels()) TriggerNotification();
}
