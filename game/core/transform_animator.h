// Animates its object between its initial pose and that pose plus fixed offsets: bobbing pickups, pulsing labels.
#pragma once

#include <limits>

#include "engine/math/colour.h"
#include "engine/math/curve.h"
#include "engine/object/component.h"
#include "engine/object/enum.h"
#include "engine/object/transform.h"
#include "engine/time/ease.h"

class Description;
class Image;
class RectTransform;
class RigidBody;

class TransformAnimator : public Component {
 public:
  static void Describe(Description& d);

  enum class LoopType { repeat, pingpong, none };

  void Play(bool reverse);  // from the start, or from the end backwards
  void Restart();           // from the start, in the present direction
  bool Playing() const;
  void UpdateAnimator();  // one step; done in each frame

  float TotalTime() const { return _totalTime; }  // seconds of one cycle
  void SetTotalTime(float seconds);               // keeps its place in the cycle
  const Vector3& PositionOffset() const { return _positionOffset; }
  const Vector3& RotationOffset() const { return _rotationOffset; }
  const Vector3& ScaleOffset() const { return _scaleOffset; }
  float CurrentTime() const { return _currentTime; }
  void SetCurrentTime(float seconds) { _currentTime = seconds; }
  float LoopedNormalisedTime() const { return _loopedNormalisedTime; }
  float LastTweenValue() const { return _lastTweenValue; }
  void SampleCurve();  // replaces the curve by samples of the ease _sampleTween; for tools

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override { UpdateAnimator(); }
  void OnChildrenChanged() override;

 private:
  float StartTime() const;
  float CycleTime() const;
  void PrepareOffsets();
  void UpdateTransform(float value);
  void CaptureInitial();
  void ApplyPose(float value);

  bool _useGlobalTime = false;
  bool _ignoreTimeScale = false;
  bool _lerpUnclamped = false;  // scale follows the curve beyond 0 and 1, as position and rotation always do
  float _totalTime = 0.25f;
  Curve _easeCurve = Curve::EaseInOut();
  Vector3 _positionOffset;
  Vector3 _rotationOffset;  // Euler degrees
  Vector3 _scaleOffset;     // relative to the initial scale
  bool _restartOnEnable = true;
  bool _playOnStart = true;  // also the running flag
  bool _playOnChildrenChanged = false;
  bool _useRigidBody = false;
  LoopType _loop = LoopType::none;
  int _loopCount = -1;  // -1: endless
  bool _useLocal = true;
  Ref<Transform> _cachedTransform;  // null: that of this object
  Ease _sampleTween = Ease::OutQuad;
  float _duration = 1, _min = 0, _max = 1;
  int _samples = 10;

  float _currentTime = 0;
  float _loopedNormalisedTime = 0;
  Vector3 _startPosition, _startScale;
  Quaternion _startRotation;
  Ref<RigidBody> _cachedRigidBody;
  Ref<RectTransform> _rectTransform;
  bool _hasInit = false;
  bool _reverse = false;
  bool _doPosition = false, _doRotation = false, _doScale = false;
  bool _turnsFar = false;  // by more than half a turn, where interpolating quaternions would take the shorter way
  Quaternion _rotationOffsetQuaternion;
  float _lastTweenValue = -std::numeric_limits<float>::infinity();
};

const EnumMembers& MembersOf(TransformAnimator::LoopType);

// Also holds two colours, but does not apply them.
class ColorAnimator : public TransformAnimator {
 public:
  static void Describe(Description& d);

 private:
  Colour _start = Colour::White;
  Colour _end = Colour::Black;
  Ref<Image> _image;
};
