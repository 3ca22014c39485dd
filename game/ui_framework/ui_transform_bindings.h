// Bindings that set and read position, rotation, scale and size of their object.
#pragma once

#include <optional>

#include "engine/math/quaternion.h"
#include "engine/object/enum.h"
#include "engine/object/event.h"
#include "engine/time/ease.h"
#include "engine/time/tween.h"
#include "game/ui_framework/ui_base_binding.h"

class RectTransform;

class UIPositionBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void Apply(const Vector3& position);
  void ApplyRotation(const Quaternion& rotation);
  void ApplyAnimated(const TweenBind<Vector3>& position);
  void ApplyRotationAnimated(const TweenBind<Quaternion>& rotation);
  Vector3 GetPosition() const;
  Quaternion GetRotation() const;
  TweenBind<Vector3> GetPositionTweenBind() const;
  TweenBind<Quaternion> GetRotationTweenBind() const;

  RectTransform* Rectangle() const;  // null if it is no UI element, or if it uses world coordinates
  Vector3 Position() const;          // anchored, local or in the world

  float _randomOffset = 0;    // radius of a random offset added when the position is read, for effects that start here
  bool _useTweenTime = true;  // instead of the duration that the context passes
  bool _useLocal = true;      // anchored position for UI elements, else local position; if false, world position
  bool _speedBased = false;   // times are speeds, in units per second
  float _tweenTime = 1;
  Ease _easeType = Ease::InOutQuad;
  WiredEvent<> _onTweenComplete, _onTweenStart;
  Tween _moving, _turning;
};

class UIScaleBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void Apply(const Vector3& scale);
  void ApplyFloat(float scale) { Apply(Vector3::One * scale); }
  void ApplyTween(const TweenBind<Vector3>& scale);
  void ApplyFloatTween(const TweenBind<float>& scale);
  Vector3 GetValue() const;
  float GetFloatValue() const { return GetValue().x; }
  TweenBind<Vector3> GetValueTween() const { return GetValue(); }
  TweenBind<float> GetFloatValueTween() const { return GetFloatValue(); }

  float _tweenTime = 1;
  Ease _easeType = Ease::InOutQuad;
  Tween _running;
};

class UISizeBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void Apply(const Vector2& size);
  void ApplyAnimated(const TweenBind<Vector2>& size);
  Vector2 GetSize() const;
  TweenBind<Vector2> GetSizeTweenBind() const { return TweenBind<Vector2>::Get(GetSize(), false, _tweenTime); }

  float _tweenTime = 1;
  Ease _easeType = Ease::InOutQuad;
  Tween _running;
};

class UILayoutElementMinSizeBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d) { UIBaseBinding::Describe(d); }
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void Apply(const Vector2& size);
  Vector2 GetValue() const;
};

// Moves a rectangle back and forth while it is on.
class UITweenPosition : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void Apply(bool run);
  void Run() { Apply(true); }

 private:
  int _loops = 1;  // -1: endless
  Loops _loopType = Loops::Yoyo;
  float _duration = 0.35f;
  Ease _ease = Ease::InOutQuad;
  Vector2 _endAnchoredPosition;
  Ref<RectTransform> _rectTransform;
  float _delay = 0;
  bool _lastRunState = false;
  std::optional<Vector2> _startPosition;
};
