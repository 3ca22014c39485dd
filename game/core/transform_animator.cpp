#include "game/core/transform_animator.h"

#include <algorithm>
#include <cmath>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/rigid_body.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"

REGISTER_TYPE(TransformAnimator)
REGISTER_TYPE(ColorAnimator)

const EnumMembers& MembersOf(TransformAnimator::LoopType) {
  static const EnumMembers members{{"repeat", 0}, {"pingpong", 1}, {"none", 2}};
  return members;
}

namespace {

// Tells whether the object is only decoration: nothing in it collides, and no rule depends on its position.
bool IsForShow(const SceneObject& object) {
  auto isForShow = [](const auto& component) {
    return component->Type().description.IsForShow() || dynamic_cast<const TransformAnimator*>(&*component);
  };
  return std::ranges::all_of(object.Components(), isForShow) &&
         std::ranges::all_of(object.Children(), [](const SceneObject* child) { return IsForShow(*child); });
}

}  // namespace

void TransformAnimator::Describe(Description& d) {
  using A = TransformAnimator;
  FIELDS(d, A, _useGlobalTime, _ignoreTimeScale, _lerpUnclamped, _totalTime, _easeCurve, _positionOffset,
         _rotationOffset, _scaleOffset, _restartOnEnable, _playOnStart, _playOnChildrenChanged, _useRigidBody, _loop,
         _loopCount, _useLocal, _cachedTransform, _sampleTween, _duration, _min, _max, _samples);
  d.Operation("Play", &A::Play)
      .Operation("Restart", &A::Restart)
      .Operation("SampleCurve", &A::SampleCurve)
      .Operation("SetCurrentTime", &A::SetCurrentTime)
      .Order({.frame = -10});
}

float TransformAnimator::StartTime() const { return _useGlobalTime ? static_cast<float>(GetApp().clock.Now()) : 0; }

void TransformAnimator::Play(bool reverse) {
  _reverse = reverse;
  _currentTime = reverse ? _totalTime : StartTime();
  _lastTweenValue = -std::numeric_limits<float>::infinity();
  _playOnStart = true;
  UpdateAnimator();
}

void TransformAnimator::Restart() {
  _currentTime = StartTime();
  _lastTweenValue = -std::numeric_limits<float>::infinity();
  UpdateAnimator();
}

bool TransformAnimator::Playing() const {
  if (!_playOnStart) return false;
  if (_loop == LoopType::none) return _currentTime <= _totalTime;
  return _loopCount == -1 || _currentTime <= _loopCount * _totalTime;
}

void TransformAnimator::SetTotalTime(float seconds) {
  if (_totalTime > 0) _currentTime = _currentTime / _totalTime * seconds;
  _totalTime = seconds;
  UpdateAnimator();
}

float TransformAnimator::CycleTime() const {
  const float time = _loopCount == -1 ? _currentTime : std::min(_currentTime, _loopCount * _totalTime);
  switch (_loop) {
    case LoopType::repeat:
      return Repeat(time, _totalTime);
    case LoopType::pingpong:
      return PingPong(time, _totalTime);
    default:
      return std::clamp(_currentTime, 0.0f, std::max(_totalTime, 0.0f));
  }
}

void TransformAnimator::UpdateAnimator() {
  if (!_playOnStart) return;
  _loopedNormalisedTime = _totalTime > 0 ? CycleTime() / _totalTime : 1;
  UpdateTransform(_easeCurve.Evaluate(_loopedNormalisedTime));
  const Clock& clock = GetApp().clock;
  const float delta = _ignoreTimeScale ? clock.UnscaledDelta() : clock.Delta();
  _currentTime += _reverse ? -delta : delta;
}

void TransformAnimator::UpdateTransform(float value) {
  CaptureInitial();
  if (value == _lastTweenValue || !_cachedTransform) return;  // it may belong to another object that was destroyed
  _lastTweenValue = value;
  ApplyPose(value);
  if (!_doScale) return;
  _cachedTransform->SetLocalScale(
      LerpUnclamped(_startScale, _startScale + _scaleOffset, _lerpUnclamped ? value : Clamp01(value)));
}

void TransformAnimator::ApplyPose(float value) {
  const Vector3 position = _startPosition + _positionOffset * value;
  const Quaternion end = _startRotation * _rotationOffsetQuaternion;
  const Quaternion rotation = !_doRotation ? end
                              : _turnsFar  ? _startRotation * Quaternion::FromEuler(_rotationOffset * value)
                                           : SlerpUnclamped(_startRotation, end, value);
  Transform& transform = *_cachedTransform;
  if (_cachedRigidBody) {
    if (_doPosition) _cachedRigidBody->MoveTo(position);
    if (_doRotation) _cachedRigidBody->TurnTo(rotation);
  } else if (_useLocal) {
    if (_doPosition && _rectTransform) {
      _rectTransform->SetAnchoredPosition({position.x, position.y});
    } else if (_doPosition) {
      transform.SetLocalPosition(position);
    }
    if (_doRotation) transform.SetLocalRotation(rotation);
  } else {
    if (_doPosition) transform.SetPosition(position);
    if (_doRotation) transform.SetRotation(rotation);
  }
}

void TransformAnimator::CaptureInitial() {
  if (_hasInit) return;
  _hasInit = true;
  if (!_cachedTransform) _cachedTransform = GetTransform();
  Transform& transform = *_cachedTransform;
  if (_useRigidBody) _cachedRigidBody = transform.Object().Find<RigidBody>();
  if (_cachedRigidBody) {
    _startPosition = _cachedRigidBody->Position();
    _startRotation = _cachedRigidBody->Rotation();
  } else {
    _startPosition = _useLocal ? transform.LocalPosition() : transform.Position();
    _startRotation = _useLocal ? transform.LocalRotation() : transform.Rotation();
    if (_useLocal && _rectTransform) {
      const Vector2 anchored = _rectTransform->AnchoredPosition();
      _startPosition = {anchored.x, anchored.y, 0};
    }
  }
  _startScale = transform.LocalScale();
  _scaleOffset = Scale(_scaleOffset, _startScale);
}

void TransformAnimator::PrepareOffsets() {
  _doPosition = _positionOffset != Vector3::Zero;
  _doRotation = _rotationOffset != Vector3::Zero;
  _doScale = _scaleOffset != Vector3::Zero;
  _rotationOffsetQuaternion = Quaternion::FromEuler(_rotationOffset);
  const Vector3& turn = _rotationOffset;
  _turnsFar = std::max({std::fabs(turn.x), std::fabs(turn.y), std::fabs(turn.z)}) > 180;
  _rectTransform = (_cachedTransform ? *_cachedTransform : GetTransform()).Object().Find<RectTransform>();
}

void TransformAnimator::OnCreate() {
  PrepareOffsets();
  UpdateAnimator();
}

void TransformAnimator::OnEnable() {
  PrepareOffsets();
  if (_restartOnEnable) {
    _playOnStart = true;
    Restart();
  }
  if (_useGlobalTime) _currentTime = StartTime();
}

void TransformAnimator::OnStart() {
  const Transform& moved = _cachedTransform ? *_cachedTransform : GetTransform();
  if (GetApp().Settings().unattended && IsForShow(moved.Object())) return SetEnabled(false);
  if (_useGlobalTime) _currentTime = StartTime();
  UpdateAnimator();
}

void TransformAnimator::OnChildrenChanged() {
  if (!_playOnChildrenChanged) return;
  _playOnStart = true;
  Restart();
}

void TransformAnimator::SampleCurve() {
  std::vector<Vector2> points;
  const int samples = std::max(_samples, 1);
  for (int i = 0; i <= samples; ++i) {
    const float part = static_cast<float>(i) / static_cast<float>(samples);
    points.push_back({part * _duration, LerpUnclamped(_min, _max, PlaceOf(_sampleTween, part))});
  }
  _easeCurve = Curve::Smooth(points);
}

void ColorAnimator::Describe(Description& d) {
  TransformAnimator::Describe(d);
  FIELDS(d, ColorAnimator, _start, _end, _image);
}
