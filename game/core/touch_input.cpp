#include "game/core/touch_input.h"

#include <algorithm>
#include <cmath>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/render/screen.h"

namespace {
constexpr float MaxTap = 0.5f;  // seconds
}

TouchInput::TouchData* TouchInput::Find(int fingerID) {
  auto found = std::find_if(_touches.begin(), _touches.end(), [&](auto& one) { return one.fingerID == fingerID; });
  return found == _touches.end() ? nullptr : &*found;
}

TouchInput::TouchInputResult TouchInput::UpdateTouchInput() {
  const auto now = static_cast<float>(App::Current().clock.UnscaledNow());
  const auto& touches = App::Current().Part<Input>().Touches();
  TouchInputResult result;
  for (const Touch& touch : touches) {
    if (touch.phase == TouchPhase::Began && !Find(touch.finger)) _touches.push_back({touch.finger, now});
    if (touch.phase == TouchPhase::Ended) {
      result.doubleTap |= Release(touch.finger, touch.position, static_cast<int>(touches.size()), now);
    }
  }
  if (std::all_of(_touches.begin(), _touches.end(), [](auto& one) { return one.released; })) {
    result.bothTap = _touches.size() == 2 && IsTap(_touches[0].pressTime, _touches[1].pressTime,
                                                   _touches[0].releaseTime, _touches[1].releaseTime);
    _touches.clear();
  }
  return result;
}

// Returns whether this was the second tap of a double tap.
bool TouchInput::Release(int fingerID, const Vector2& position, int numberOfTouches, float now) {
  TouchData* touch = Find(fingerID);
  if (touch) {
    touch->releaseTime = now;
    touch->released = true;
  }
  const bool isNear = Distance(position, _lastTouchPosition) < 0.1f * App::Current().Part<Screen>().Width();
  const bool isDoubleTap =
      isNear && now - _lastFingerReleaseTime < MaxTap && numberOfTouches == _numberOfTouchesOnScreenWhenFingerReleased;
  const bool isTap = !isDoubleTap && touch && now - touch->pressTime < MaxTap;
  _numberOfTouchesOnScreenWhenFingerReleased = isTap ? numberOfTouches : 0;
  _lastFingerReleaseTime = isTap ? now : 0;
  _lastTouchPosition = isTap ? position : Vector2::Zero;
  return isDoubleTap;
}

bool TouchInput::IsTap(float press0, float press1, float release0, float release1) const {
  return std::abs(press0 - press1) < _timeBetweenFingerPresses &&
         std::abs(release0 - release1) < _timeBetweenFingeReleases &&
         (release0 + release1) / 2 - (press0 + press1) / 2 < _twoFingerTapTime;
}

TouchInput::TouchInputResult TouchInput::EmulateTouchInput() {
  const auto now = static_cast<float>(App::Current().clock.UnscaledNow());
  const Input& input = App::Current().Part<Input>();
  auto follow = [&](Key key, float& downTime, float& upTime) {
    if (input.WasPressed(key)) downTime = now;
    if (input.WasReleased(key)) upTime = now;
  };
  follow(Key::Left, _leftDownTime, _leftUpTime);
  follow(Key::Right, _rightDownTime, _rightUpTime);
  if (input.IsHeld(Key::Left) || input.IsHeld(Key::Right)) return {};

  const bool bothWereDown = _leftDownTime != Never && _rightDownTime != Never;
  const bool bothTap = bothWereDown && IsTap(_leftDownTime, _rightDownTime, _leftUpTime, _rightUpTime);
  _leftDownTime = _rightDownTime = Never;
  _leftUpTime = _rightUpTime = 0;
  return {.bothTap = bothTap};
}
