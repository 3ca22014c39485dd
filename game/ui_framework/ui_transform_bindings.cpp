#include "game/ui_framework/ui_transform_bindings.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect_transform.h"

REGISTER_TYPE(UIPositionBinding)
REGISTER_TYPE(UIScaleBinding)
REGISTER_TYPE(UISizeBinding)
REGISTER_TYPE(UILayoutElementMinSizeBinding)
REGISTER_TYPE(UITweenPosition)

// ---- Position and rotation

void UIPositionBinding::Describe(Description& d) {
  UIBaseBinding::Describe(d);
  FIELDS(d, UIPositionBinding, _randomOffset, _useTweenTime, _useLocal, _speedBased, _tweenTime, _easeType,
         _onTweenComplete, _onTweenStart);
}

void UIPositionBinding::Assign(const OfferedProperty& property) {
  using T = UIPositionBinding;
  property.Show(this, &T::ApplyAnimated) || property.Show(this, &T::Apply) || property.Show(this, &T::ApplyRotation) ||
      property.Show(this, &T::ApplyRotationAnimated);
}

void UIPositionBinding::AssignGetter(const OfferedProperty& property) {
  using T = UIPositionBinding;
  property.Tell(this, &T::GetPositionTweenBind) || property.Tell(this, &T::GetPosition) ||
      property.Tell(this, &T::GetRotation) || property.Tell(this, &T::GetRotationTweenBind);
}

RectTransform* UIPositionBinding::Rectangle() const {
  auto* rectangle = GetObject().Find<RectTransform>();
  if (rectangle) rectangle->Update();
  return _useLocal ? rectangle : nullptr;
}

Vector3 UIPositionBinding::Position() const {
  if (const RectTransform* rectangle = Rectangle()) {
    const Vector2 at = rectangle->AnchoredPosition();
    return {at.x, at.y, 0};
  }
  return _useLocal ? GetTransform().LocalPosition() : GetTransform().Position();
}

void UIPositionBinding::Apply(const Vector3& position) {
  _moving.Kill();  // else the former tween would continue
  if (RectTransform* rectangle = Rectangle()) return rectangle->SetAnchoredPosition({position.x, position.y});
  _useLocal ? GetTransform().SetLocalPosition(position) : GetTransform().SetPosition(position);
}

void UIPositionBinding::ApplyRotation(const Quaternion& rotation) {
  _turning.Kill();
  _useLocal ? GetTransform().SetLocalRotation(rotation) : GetTransform().SetRotation(rotation);
}

void UIPositionBinding::ApplyAnimated(const TweenBind<Vector3>& position) {
  if (!position.tween) return Apply(position.value);
  _moving.Kill();
  auto set = [this](const Vector3& at) {
    if (RectTransform* rectangle = Rectangle()) return rectangle->SetAnchoredPosition({at.x, at.y});
    _useLocal ? GetTransform().SetLocalPosition(at) : GetTransform().SetPosition(at);
  };
  const float duration = _useTweenTime ? _tweenTime : position.length;
  _moving = GetApp().Part<Tweens>().To(
      this, [this] { return Position(); }, set, position.value, duration);
  _moving.Ease(_easeType).AtSpeed(_speedBased);
  if (_onTweenComplete.WiredCount() > 0) _moving.OnComplete({this, [this] { _onTweenComplete(); }});
  if (_onTweenStart.WiredCount() > 0) _onTweenStart();
}

void UIPositionBinding::ApplyRotationAnimated(const TweenBind<Quaternion>& rotation) {
  if (!rotation.tween) return ApplyRotation(rotation.value);
  _turning.Kill();
  auto& tweens = GetApp().Part<Tweens>();
  const float duration = _useTweenTime ? _tweenTime : rotation.length;
  _turning = _useLocal ? tweens.RotateLocal(GetTransform(), rotation.value, duration)
                       : tweens.Rotate(GetTransform(), rotation.value, duration);
  _turning.Ease(_easeType).AtSpeed(_speedBased);
}

Vector3 UIPositionBinding::GetPosition() const {
  const Vector3 position = Position();
  if (_randomOffset == 0) return position;
  Random& random = GetApp().decoration;
  if (!Rectangle()) return position + random.InUnitSphere() * _randomOffset;
  const Vector2 aside = random.InUnitDisc() * _randomOffset;
  return position + Vector3{aside.x, aside.y, 0};
}

Quaternion UIPositionBinding::GetRotation() const {
  return _useLocal && !Rectangle() ? GetTransform().LocalRotation() : GetTransform().Rotation();
}

TweenBind<Vector3> UIPositionBinding::GetPositionTweenBind() const {
  return TweenBind<Vector3>::Get(Position(), false, _tweenTime);
}

TweenBind<Quaternion> UIPositionBinding::GetRotationTweenBind() const {
  const Quaternion rotation = _useLocal ? GetTransform().LocalRotation() : GetTransform().Rotation();
  return TweenBind<Quaternion>::Get(rotation, false, _tweenTime);
}

// ---- Scale

void UIScaleBinding::Describe(Description& d) {
  UIBaseBinding::Describe(d);
  FIELDS(d, UIScaleBinding, _tweenTime, _easeType);
}

void UIScaleBinding::Assign(const OfferedProperty& property) {
  using T = UIScaleBinding;
  property.Show(this, &T::ApplyTween) || property.Show(this, &T::Apply) || property.Show(this, &T::ApplyFloat) ||
      property.Show(this, &T::ApplyFloatTween);
}

void UIScaleBinding::AssignGetter(const OfferedProperty& property) {
  using T = UIScaleBinding;
  property.Tell(this, &T::GetValue) || property.Tell(this, &T::GetFloatValue) ||
      property.Tell(this, &T::GetValueTween) || property.Tell(this, &T::GetFloatValueTween);
}

void UIScaleBinding::Apply(const Vector3& scale) {
  _running.Kill();
  GetTransform().SetLocalScale(scale);
}

void UIScaleBinding::ApplyTween(const TweenBind<Vector3>& scale) {
  if (!scale.tween) return Apply(scale.value);
  _running.Kill();
  _running = GetApp().Part<Tweens>().Scale(GetTransform(), scale.value, _tweenTime);
  _running.Ease(_easeType);
}

void UIScaleBinding::ApplyFloatTween(const TweenBind<float>& scale) {
  ApplyTween(TweenBind<Vector3>::Get(Vector3::One * scale.value, scale.tween, scale.length));
}

Vector3 UIScaleBinding::GetValue() const { return GetTransform().LocalScale(); }

// ---- Size

void UISizeBinding::Describe(Description& d) {
  UIBaseBinding::Describe(d);
  FIELDS(d, UISizeBinding, _tweenTime, _easeType);
}

void UISizeBinding::Assign(const OfferedProperty& property) {
  property.Show(this, &UISizeBinding::Apply) || property.Show(this, &UISizeBinding::ApplyAnimated);
}

void UISizeBinding::AssignGetter(const OfferedProperty& property) {
  property.Tell(this, &UISizeBinding::GetSizeTweenBind) || property.Tell(this, &UISizeBinding::GetSize);
}

Vector2 UISizeBinding::GetSize() const {
  const auto* rectangle = GetObject().Find<RectTransform>();
  return rectangle ? rectangle->SizeDelta() : Vector2::Zero;
}

void UISizeBinding::Apply(const Vector2& size) {
  _running.Kill();
  if (auto* rectangle = GetObject().Find<RectTransform>()) rectangle->SetSizeDelta(size);
}

void UISizeBinding::ApplyAnimated(const TweenBind<Vector2>& size) {
  auto* rectangle = GetObject().Find<RectTransform>();
  if (!size.tween || !rectangle) return Apply(size.value);
  _running.Kill();
  _running = GetApp().Part<Tweens>().To(
      rectangle, [rectangle] { return rectangle->SizeDelta(); },
      [rectangle](const Vector2& now) { rectangle->SetSizeDelta(now); }, size.value, _tweenTime);
  _running.Ease(_easeType);
}

void UILayoutElementMinSizeBinding::Assign(const OfferedProperty& property) {
  property.Show(this, &UILayoutElementMinSizeBinding::Apply);
}

void UILayoutElementMinSizeBinding::AssignGetter(const OfferedProperty& property) {
  property.Tell(this, &UILayoutElementMinSizeBinding::GetValue);
}

void UILayoutElementMinSizeBinding::Apply(const Vector2& size) {
  if (auto* element = GetObject().Find<LayoutElement>()) element->SetMinSize(size);
}

Vector2 UILayoutElementMinSizeBinding::GetValue() const {
  const auto* element = GetObject().Find<LayoutElement>();
  return element ? element->MinSize() : Vector2::Zero;
}

// ---- Oscillation

void UITweenPosition::Describe(Description& d) {
  using T = UITweenPosition;
  UIBaseBinding::Describe(d);
  FIELDS(d, T, _loops, _loopType, _duration, _ease, _endAnchoredPosition, _rectTransform, _delay);
  d.Operation("Run", &T::Run);
}

void UITweenPosition::Assign(const OfferedProperty& property) {
  if (!property.Show(this, &UITweenPosition::Apply)) {
    GetApp().log.Warning("Cannot bind UITweenPosition " + GetObject().Name(), GetObject().Name());
  }
}

void UITweenPosition::Apply(bool run) {
  if (run == _lastRunState || !_rectTransform) return;
  _lastRunState = run;
  if (!_startPosition) _startPosition = _rectTransform->AnchoredPosition();
  GetApp().Part<Tweens>().Kill(_rectTransform.Get());
  _rectTransform->SetAnchoredPosition(*_startPosition);
  if (!run || _loops == 0) return;
  RectTransform* rectangle = _rectTransform.Get();
  GetApp()
      .Part<Tweens>()
      .To(
          rectangle, [rectangle] { return rectangle->AnchoredPosition(); },
          [rectangle](const Vector2& at) { rectangle->SetAnchoredPosition(at); }, _endAnchoredPosition, _duration)
      .Ease(_ease)
      .Delay(_delay)
      .Loop(_loops, _loopType);
}
