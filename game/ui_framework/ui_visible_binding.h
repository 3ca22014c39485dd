// Bindings that show and hide.
#pragma once

#include "engine/math/curve.h"
#include "engine/object/enum.h"
#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/ui_base_binding.h"

class CanvasGroup;
class Renderer;

// Switches its object on and off: by a truth value, or by comparing a number with its own.
class UIVisibleBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

  enum class ComparisonMode { Equal, LessOrEqual, GreaterOrEqual, Less, Greater, NotEqual };

  int FlagValue() const { return flagValue; }
  bool Negate() const { return _negate; }
  float DelayIn() const { return delayIn; }

  void Apply(bool visible) { Show(visible != _negate); }
  void ApplyFlagValue(int value) { Show(GetFlagCompare(value) != _negate); }
  bool GetFlagCompare(int value) const;        // its own value stands on the left: flagValue <= value
  void SetVisible(bool visible, float delay);  // in place of an earlier change that still waits

 private:
  void Show(bool visible);

  int flagValue = 0;
  ComparisonMode _comparisonMode = ComparisonMode::Equal;
  bool _negate = false;
  // Where one is wired in the content, they take the place of switching the object, unless it is to be done too.
  WiredEvent<bool> _onChangedVisibility;
  WiredEvent<> _onVisible, _onInvisible;
  bool _applyVisiblityAndEvent = false;
  float delayIn = 0, delayOut = 0;  // seconds
};
const EnumMembers& MembersOf(UIVisibleBinding::ComparisonMode);

// The same by wired events, without a path.
class UIVisibleBindingConditional : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Apply(int argument) { GetObject().SetActive(argument == value); }

 private:
  int value = 1;
};

// Switches a renderer on and off.
class UIHideBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;

 private:
  void Apply(bool visible);
  Ref<Renderer> _renderer;  // without it that of the first object below with this name or path
  std::string _transformName;
};

// Fades a group of elements in and out.
class UICanvasGroupBinding : public UIBaseBinding {
 public:
  static void Describe(Description& d);
  void Assign(const OfferedProperty& property) override;
  void AssignGetter(const OfferedProperty& property) override;

 private:
  void ApplyAlpha(float alpha);
  void Apply(bool visible);
  void ApplyTween(const TweenBind<bool>& visible);
  float Alpha() const;
  CanvasGroup* Group() const;
  void SetUsable(bool usable);
  void Fade(float alpha, float time, void (UICanvasGroupBinding::*completed)());
  void OnShown();
  void OnHidden();

  bool _ignoreTimeScale = true;
  bool _disableOnInvisible = true;  // hidden elements take no input
  mutable Ref<CanvasGroup> _canvasGroup;
  Curve _ease = Curve::Linear();
  bool _hideImmediately = false;

 protected:
  float _easeTime = 0;
  bool _showImmediately = false;
  bool _disableObject = false;
};

// Of a card over other screens: it is there at once, and takes a moment to leave.
class UICardBinding : public UICanvasGroupBinding {
 public:
  static void Describe(Description& d) { UICanvasGroupBinding::Describe(d); }
  UICardBinding() {
    _easeTime = 0.15f;
    _showImmediately = _disableObject = true;
  }
};
