// Recognises two-finger taps and double taps.
#pragma once

#include <limits>
#include <vector>

#include "engine/math/vector.h"

class TouchInput {
 public:
  // Maximum seconds between the two presses, between the two releases, and of the whole tap.
  TouchInput(float timeBetweenFingerPresses, float timeBetweenFingeReleases, float twoFingerTapTime)
      : _timeBetweenFingerPresses(timeBetweenFingerPresses),
        _timeBetweenFingeReleases(timeBetweenFingeReleases),
        _twoFingerTapTime(twoFingerTapTime) {}

  struct TouchInputResult {
    bool bothTap = false;
    bool doubleTap = false;
  };
  TouchInputResult UpdateTouchInput();   // once a frame
  TouchInputResult EmulateTouchInput();  // with the arrow keys left and right as two fingers

 private:
  struct TouchData {
    int fingerID = 0;
    float pressTime = 0, releaseTime = 0;
    bool released = false;
  };
  TouchData* Find(int fingerID);
  bool Release(int fingerID, const Vector2& position, int numberOfTouches, float now);
  bool IsTap(float press0, float press1, float release0, float release1) const;

  static constexpr float Never = std::numeric_limits<float>::max();

  std::vector<TouchData> _touches;
  float _lastFingerReleaseTime = 0;
  int _numberOfTouchesOnScreenWhenFingerReleased = 0;
  Vector2 _lastTouchPosition;
  float _timeBetweenFingerPresses, _timeBetweenFingeReleases, _twoFingerTapTime;
  float _leftDownTime = Never, _rightDownTime = Never;
  float _leftUpTime = 0, _rightUpTime = 0;
};
